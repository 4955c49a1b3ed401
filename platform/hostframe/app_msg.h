// Delayed application messages: work that waits until the current operation is over. Making one
// with `new` queues it; the program's loop runs it once, on the same thread, and deletes it.
#pragma once

class AppMsg {
  public:
    AppMsg();
    AppMsg(const AppMsg&) = delete;
    AppMsg& operator=(const AppMsg&) = delete;
    // A message that is deleted before its turn leaves the queue.
    virtual ~AppMsg();
    virtual void ProcessMsg() = 0;

    // Runs the messages that are waiting now and answers whether there were any. What they queue
    // themselves waits for the next call.
    static bool ProcessAll();
};
