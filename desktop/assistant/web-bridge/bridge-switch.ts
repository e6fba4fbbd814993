/*
 * Holds at most one bridge and turns it on or off. The handler and stop go through the same
 * switch, and the status is read from the bridge and the last error that turning has left behind.
 */
import { join } from "node:path";

import { errorText } from "#foundation/basics/text/error-text.ts";

import type { BridgeHandlers } from "../../contract/bridge-kinds.ts";
import type { WebBridgeStatus } from "../../contract/desktop-bridge.ts";
import { createServerSwitch } from "../../loopback/server-switch.ts";
import type { HarnessHostOptions } from "../host/harness-options.ts";

import { AssistantBridgeServer } from "./bridge-server.ts";

interface BridgeSwitch {
  readonly handlers: Pick<BridgeHandlers, "webBridge.status" | "webBridge.setEnabled">;
  readonly stop: () => Promise<void>;
}

/** Lets the user open this computer's agent programs to the web app; it is closed when the program starts. */
export function createBridgeSwitch(
  dataFolder: string,
  options: Omit<HarnessHostOptions, "dataDir" | "tools">,
): BridgeSwitch {
  let bridge: AssistantBridgeServer | null = null;
  let error: string | null = null;

  const turn = async (isOn: boolean): Promise<void> => {
    // Asking for the present state does nothing, so a running bridge keeps its paired pages.
    if (isOn === (bridge !== null)) return;
    if (bridge) {
      const stopped = bridge;
      // Cleared before the wait, so the status says off while the bridge is still stopping.
      bridge = null;
      return stopped.stop();
    }
    const started = new AssistantBridgeServer({ ...options, dataDir: join(dataFolder, "assistant-bridge") });
    try {
      await started.start();
      // Set only after a successful start, so a failed bridge doesn't show as enabled.
      bridge = started;
      error = null;
    } catch (failure) {
      error = errorText(failure);
      // A start may fail halfway, with the tool server already running, so that is ended too. A
      // failure here is dropped and the first one stays.
      await started.stop().catch(() => {});
    }
  };
  const switchTo = createServerSwitch(turn);
  const status = (): WebBridgeStatus => ({
    enabled: bridge !== null,
    url: bridge?.url ?? null,
    pairingCode: bridge?.pairingCode ?? null,
    clients: bridge?.clientCount ?? 0,
    error,
  });

  return {
    stop: () => switchTo(false),
    handlers: {
      "webBridge.status": status,
      async "webBridge.setEnabled"(enabled) {
        // Other values change nothing and still get the status.
        if (typeof enabled === "boolean") await switchTo(enabled);
        return status();
      },
    },
  };
}
