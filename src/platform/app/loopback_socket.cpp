/*
 * Drives one non-blocking TCP connection from a repeating timer. The call to connect only starts
 * the attempt and the timer; each poll then reports an early refusal, checks whether the
 * connection stands, or receives one piece. The end of a connection, by error or by the peer, goes
 * through close, which stops the timer and resets the state for another connect.
 */
#include "platform/app/loopback_socket.h"

#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <cstring>

namespace platform {

LoopbackSocket::~LoopbackSocket() {
    if (descriptor_ >= 0) ::close(descriptor_);
}

void LoopbackSocket::dispose() {
    close();
    Object::dispose();
}

void LoopbackSocket::connect(std::uint16_t port) {
    close();
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    descriptor_ = ::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    const bool begun =
        descriptor_ >= 0 &&
        (::connect(descriptor_, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0 ||
         errno == EINPROGRESS);
    refusal_ = begun ? 0 : errno;
    // Started even after a refusal, because poll is what reports it.
    polling_ = Timers::every(1, {this, &LoopbackSocket::poll});
}

void LoopbackSocket::poll() {
    if (refusal_ != 0) return fail(refusal_);
    if (connected_) return receive();
    if (finishConnecting()) onConnected();
}

bool LoopbackSocket::finishConnecting() {
    pollfd writable{descriptor_, POLLOUT, 0};
    // Does not wait. A failed attempt also ends this poll, so SO_ERROR has to tell success from
    // failure.
    if (::poll(&writable, 1, 0) <= 0) return false;
    int cause = 0;
    socklen_t size = sizeof cause;
    if (::getsockopt(descriptor_, SOL_SOCKET, SO_ERROR, &cause, &size) != 0) cause = errno;
    if (cause != 0) fail(cause);
    connected_ = cause == 0;
    return connected_;
}

/// One piece in a step: a peer that never stops talking cannot stop the game.
void LoopbackSocket::receive() {
    std::array<char, 64 * 1024> piece;
    const ssize_t size = ::recv(descriptor_, piece.data(), piece.size(), 0);
    if (size > 0) {
        // The view points into the local array and is good only during the call.
        onData({piece.data(), static_cast<std::size_t>(size)});
    } else if (size == 0) {
        // Closing comes first so that the listener may connect again; the other way round, the new
        // connection would be closed.
        close();
        onClosed();
    } else if (errno != EAGAIN && errno != EINTR) {
        fail(errno);
    }
}

void LoopbackSocket::fail(int cause) {
    close();
    onError(std::strerror(cause));
}

void LoopbackSocket::close() {
    // The fields are reset as they are given up, so closing twice does no harm to a descriptor
    // opened since.
    Timers::cancel(std::exchange(polling_, 0));
    if (descriptor_ >= 0) ::close(std::exchange(descriptor_, -1));
    connected_ = false;
}

}  // namespace platform
