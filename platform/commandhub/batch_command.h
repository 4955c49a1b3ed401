// Saved commands, by which the application opens again the windows that a user had open. Each type
// of them has a handler, which makes such commands for as long as it lives.
#pragma once

#include <memory>

#include "platform/basekit/result.h"
#include "platform/basekit/status.h"
#include "platform/formsmith/form_events.h"

class BatchCommand {
  public:
    explicit BatchCommand(int type) : m_type(type) {}
    virtual ~BatchCommand() = default;
    virtual ResultCode Execute() = 0;
    // The application's numbers for the place and the picture of the command in its menus.
    virtual int GetCategory() const = 0;
    virtual int GetIcon() const = 0;

    int GetType() const { return m_type; }

  private:
    int m_type;
};

class BatchHandler {
  public:
    explicit BatchHandler(int type);
    BatchHandler(const BatchHandler&) = delete;
    BatchHandler& operator=(const BatchHandler&) = delete;
    virtual ~BatchHandler();
    virtual std::unique_ptr<BatchCommand> NewCommand() = 0;

    // Null when nobody handles the type.
    static BatchHandler* Find(int type);

  private:
    int m_type;
};

// What the application asks a form that can be opened again.
inline constexpr FormEventType formSaveRestoreInfo{52};  // call SaveWindowRestoreInfo
inline constexpr FormEventType formGetWindowKind{58};
inline constexpr FormEventType formHasBatchCommand{80};
inline constexpr FormEventType formNewBatchCommand{81};  // the caller deletes the answer

// Notes in the company file that the current user has the window open.
Util::Status SaveWindowRestoreInfo(const FormWinTag* window, int type, const BatchCommand& command);
// Runs the commands that were noted for the current user, and forgets them.
Util::Status RestoreWindows();
