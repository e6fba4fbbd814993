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
const LONGEST_FAREWELL_MS = 1000;

/** Finds the bridge on the user's computer, and pairs with it once the user has entered its code. */
export const bridgeClient: AssistantBridgeClient = {
  url: BRIDGE_URL,
  async probe({ loud }) {
    return { found: await (loud ? isBridgeAnswering() : isBridgeInFrame()) };
  },
  async pair(code) {
    // The bridge prints the code in two halves.
    return pairPage({ code: code.replaceAll(/\s/gu, "") });
  },
  forget: () => sessionStorage.removeItem(PAIRING_KEY),
  async restore() {
    const pairing = storedPairing();
    // A frame finds out whether it is there, as a failed request would stand in the browser's console.
    if (!pairing || !(await isBridgeInFrame()) || !(await isPaired(pairing.token))) return null;
    // The browser copies what a tab keeps with the tab. Its agent goes on for the page that has started it.
    if (!(await holdPairing(pairing.token))) return pairPage({}, pairing.token);
    // Those of the page before, whose conversations would otherwise count as open.
    const close = (sessionId: string): Promise<unknown> =>
      askBridge("request", { kind: "closeSession", sessionId }, pairing.token);
    await Promise.allSettled(pairing.sessions.map(close));
    return connect(pairing.token);
  },
};

/** With the user's code, or as the copy of a page that is paired. */
async function pairPage(body: object, copied?: string): Promise<AssistantHostBridge> {
  const { token } = await askBridge("pair", body, copied);
  if (!isString(token)) throw new Error("The assistant bridge gave no answer.");
  await holdPairing(token);
  return connect(token);
}

/** Answers whether no other page has the pairing. This one then has it until it is gone. */
const holdPairing = (token: string): Promise<boolean> =>
  new Promise((resolve) => {
    const hold = (): Promise<never> => {
      resolve(true);
      return new Promise(() => {});
    };
    // The page before may be on its way out.
    const options = { signal: AbortSignal.timeout(LONGEST_FAREWELL_MS) };
    navigator.locks.request(`${PAIRING_KEY} ${token}`, options, hold).catch(() => resolve(false));
  });

function connect(token: string): AssistantHostBridge {
  const sessions = new Set<string>();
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
