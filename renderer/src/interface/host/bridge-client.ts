import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { AssistantBridgeClient, AssistantHostBridge } from "./assistant-bridge.ts";
import { BRIDGE_APP, BRIDGE_URL } from "./bridge-address.ts";
import { connectBridge } from "./bridge-connection.ts";
import { askBridge, isPaired } from "./bridge-request.ts";

/** What a tab keeps while it is loaded again. */
interface Pairing {
  readonly token: string;
  /** The host's sessions that it has open. */
  readonly sessions: readonly string[];
}

const PAIRING_KEY = "korvath-assistant-bridge";
const LONGEST_PROBE_MS = 2000;

/** Finds the bridge on the user's computer, and pairs with it once the user has entered its code. */
export const bridgeClient: AssistantBridgeClient = {
  url: BRIDGE_URL,
  async probe({ loud }) {
    return { found: await (loud ? isBridgeAnswering() : isBridgeInFrame()) };
  },
  async pair(code) {
    // The bridge prints the code in two halves.
    const { token } = await askBridge("pair", { code: code.replaceAll(/\s/gu, "") });
    if (!isString(token)) throw new Error("The assistant bridge gave no answer.");
    return connect({ token, sessions: [] });
  },
  forget: () => sessionStorage.removeItem(PAIRING_KEY),
  async restore() {
    const pairing = storedPairing();
    // A frame finds out whether it is there, as a failed request would stand in the browser's console.
    if (!pairing || !(await isBridgeInFrame()) || !(await isPaired(pairing.token))) return null;
    // Those of the page before, whose conversations would otherwise count as open.
    const close = (sessionId: string): Promise<unknown> =>
      askBridge("request", { kind: "closeSession", sessionId }, pairing.token);
    await Promise.allSettled(pairing.sessions.map(close));
    return connect({ token: pairing.token, sessions: [] });
  },
};

function connect(pairing: Pairing): AssistantHostBridge {
  const { token } = pairing;
  const sessions = new Set(pairing.sessions);
  const keep = (): void => sessionStorage.setItem(PAIRING_KEY, JSON.stringify({ token, sessions: [...sessions] }));
  keep();
  return connectBridge(token, {
    onOpened(sessionId) {
      sessions.add(sessionId);
      keep();
    },
  });
}

function storedPairing(): Pairing | null {
  try {
    const stored: unknown = JSON.parse(sessionStorage.getItem(PAIRING_KEY) ?? "null");
    if (!isRecord(stored) || !isString(stored["token"]) || !Array.isArray(stored["sessions"])) return null;
    return { token: stored["token"], sessions: stored["sessions"].filter(isString) };
  } catch {
    return null;
  }
}

/** Has the browser ask the user, where pages need leave to reach servers on the user's computer. */
const isBridgeAnswering = (): Promise<boolean> =>
  askBridge("hello").then(
    ({ app }) => app === BRIDGE_APP,
    () => false,
  );

/** Loads the bridge's own page in a hidden frame; where there is none, the browser reports no failure. */
async function isBridgeInFrame(): Promise<boolean> {
  const nonce = crypto.randomUUID();
  const frame = document.createElement("iframe");
  frame.hidden = true;
  frame.sandbox.add("allow-scripts");
  frame.src = `${BRIDGE_URL}/v1/probe?${new URLSearchParams({ origin: location.origin, nonce }).toString()}`;
  const listening = new AbortController();
  const heard = new Promise<boolean>((resolve) => {
    // The frame has no origin that could be checked.
    const hear = ({ source, data }: MessageEvent<unknown>): void => {
      if (source === frame.contentWindow && isRecord(data) && data["app"] === BRIDGE_APP && data["nonce"] === nonce) {
        resolve(true);
      }
    };
    addEventListener("message", hear, { signal: listening.signal });
    setTimeout(resolve, LONGEST_PROBE_MS, false);
  });
  document.body.append(frame);
  const isThere = await heard;
  listening.abort();
  frame.remove();
  return isThere;
}
