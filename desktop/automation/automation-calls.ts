import type { BridgeHandlers, NotifyPage } from "../contract/bridge-kinds.ts";
import type { AutomationStatus } from "../contract/desktop-bridge.ts";
import { createServerSwitch } from "../loopback/server-switch.ts";
import { createWindowRequests } from "../loopback/window-requests.ts";

import { type AutomationServer, startAutomationServer } from "./automation-server.ts";

const REQUEST_TIMEOUT_MS = 5 * 60_000;

interface Automation {
  readonly handlers: Pick<BridgeHandlers, "automation.status" | "automation.setEnabled" | "automation.respond">;
  /** The page that was at work on the requests has gone. */
  readonly forgetPage: () => void;
  readonly stop: () => Promise<void>;
}

/** Lets the user open the window's agent API to other programs on this computer; it is closed when the program starts. */
export function createAutomation(notify: NotifyPage): Automation {
  const requests = createWindowRequests<string | Error>(REQUEST_TIMEOUT_MS);
  let server: AutomationServer | null = null;

  /** The page reads what the request wants; here it is only passed on. */
  const askWindow = async (body: string): Promise<string> => {
    const response = await requests.ask(async (id) => {
      const isHeard = await notify("automation.onRequest", id, body);
      if (!isHeard) throw new Error("The Korvath window is not available");
    });
    if (response === null) throw new Error("The command did not complete in time");
    if (response instanceof Error) throw response;
    return response;
  };
  const turn = async (isOn: boolean): Promise<void> => {
    if (isOn) {
      server ??= await startAutomationServer(askWindow);
      return;
    }
    const stopped = server;
    server = null;
    requests.answerAll("");
    await stopped?.stop();
  };
  const switchTo = createServerSwitch(turn);
  const status = (): AutomationStatus => {
    const { url = null, port = null, token = null } = server ?? {};
    return { enabled: server !== null, url, port, token };
  };

  return {
    forgetPage: () => requests.answerAll(new Error("The Korvath window was loaded again before it could answer")),
    stop: () => switchTo(false),
    handlers: {
      "automation.status": status,
      async "automation.setEnabled"(enabled) {
        await switchTo(enabled === true);
        return status();
      },
      "automation.respond": (id, body) => requests.answer(id, typeof body === "string" ? body : ""),
    },
  };
}
