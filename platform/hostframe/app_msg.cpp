#include "platform/hostframe/app_msg.h"

#include <algorithm>
#include <deque>
#include <memory>

namespace {

// Never destroyed: a message may leave the queue while the program ends.
std::deque<AppMsg*>& Queue() {
    static auto* queue = new std::deque<AppMsg*>;
    return *queue;
}

}  // namespace

AppMsg::AppMsg() { Queue().push_back(this); }
AppMsg::~AppMsg() { std::erase(Queue(), this); }

bool AppMsg::ProcessAll() {
    std::deque<AppMsg*>& queue = Queue();
    const std::size_t waiting = queue.size();
    // A message may open a dialog whose own loop comes here too, so each is taken off the queue
    // before it runs.
    for (std::size_t i = 0; i < waiting && !queue.empty(); ++i) {
        std::unique_ptr<AppMsg> message(queue.front());
        queue.pop_front();
        message->ProcessMsg();
    }
    return waiting > 0;
}
