"""Serves a folder on loopback to ann with the password "pw". Prints its process id and its port."""
import logging
import os
import sys

from pyftpdlib.authorizers import DummyAuthorizer
from pyftpdlib.handlers import FTPHandler
from pyftpdlib.servers import FTPServer


class Handler(FTPHandler):
    authorizer = DummyAuthorizer()
    auth_failed_timeout = 0
    tcp_no_delay = True

    def respond(self, reply, *more, **named):
        if reply.startswith("226") and self.refuses:
            reply = "552 Over the quota."
        super().respond(reply, *more, **named)

    def pre_process_command(self, line, cmd, arg):
        self.refuses = line == "STOR too_large"  # once all of it has come
        super().pre_process_command(line, cmd, arg)


logging.basicConfig(level=logging.CRITICAL)
Handler.authorizer.add_user("ann", "pw", sys.argv[1], perm="elradfmw")
server = FTPServer(("127.0.0.1", 0), Handler)
print(os.getpid(), server.address[1], flush=True)
parent = os.getppid()
while os.getppid() == parent:
    server.serve_forever(timeout=1, blocking=False)
