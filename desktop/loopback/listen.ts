import type { Server } from "node:http";

import { LOOPBACK } from "./local-request.ts";

/** Answers the port, which the system chooses unless one is wanted. */
export async function listen(server: Server, wantedPort = 0, host = LOOPBACK): Promise<number> {
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(wantedPort, host, resolve);
  });
  const address = server.address();
  return typeof address === "object" && address ? address.port : wantedPort;
}

/** Ends the open connections too. */
export const closeServer = (server: Server): Promise<void> =>
  new Promise((resolve) => {
    server.close(() => resolve());
    server.closeAllConnections();
  });
