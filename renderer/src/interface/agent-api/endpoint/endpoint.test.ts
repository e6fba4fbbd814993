/*
 * Runs the endpoint against a scripted bridge, from the text that an agent sends to the text that
 * it gets back. `connectAutomationEndpoint` registers its listener with the bridge, `send` feeds
 * that listener and waits for `respond`, and the real store shows what the window would know. The
 * second test drives the same store through the menu command instead. The store outlives a test,
 * so its state is put back before the next one.
 */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { AutomationBridge, AutomationStatus } from "#interface/host/desktop-bridge.ts";
import { documentStore } from "#store/document/document-store.ts";
import { currentLease, requestLeaseStop } from "#store/edit-lease.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { setNotifier } from "#store/notices.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";

import { agentApiModule } from "../agent-api-module.ts";

import { agentAccessCommands } from "./agent-access-command.ts";
import { connectAutomationEndpoint } from "./connect-endpoint.ts";
import { automationEndpointStore } from "./endpoint-store.ts";

const ON: AutomationStatus = { enabled: true, url: "http://127.0.0.1:5/rpc", port: 5, token: "secret" };
const OFF: AutomationStatus = { enabled: false, url: null, port: null, token: null };

/** The main process as the page sees it. */
class ScriptedAutomation implements AutomationBridge {
  current = ON;
  /**
   * Null until `onRequest` is called and again after its stop function has run; a text sent
   * meanwhile gets no answer.
   */
  #listener: ((id: string, body: string) => void) | null = null;
  readonly #answers = new Map<string, (body: string) => void>();

  status = async (): Promise<AutomationStatus> => this.current;
  setEnabled = async (enabled: boolean): Promise<AutomationStatus> => {
    this.current = enabled ? ON : OFF;
    return this.current;
  };
  onRequest = (listener: (id: string, body: string) => void): (() => void) => {
    this.#listener = listener;
    return () => {
      this.#listener = null;
    };
  };
  respond = async (id: string, body: string): Promise<void> => this.#answers.get(id)?.(body);

  /** Hands over what an agent has sent, and answers what it gets. */
  send(body: string): Promise<string> {
    // Entries stay in the map after they are answered, so its size gives a new id each time:
    // "request 0", then "request 1".
    const id = `request ${this.#answers.size}`;
    return new Promise((resolve) => {
      // The resolver has to be in place before the listener runs, or `respond` could find nobody
      // to answer.
      this.#answers.set(id, resolve);
      this.#listener?.(id, body);
    });
  }
}

/**
 * Taken before a bridge is stubbed, so `available` is false in it. The store looks for the bridge
 * just once, when it is created, which is why `beforeEach` has to set `available` by hand.
 */
const initial = automationEndpointStore.getState();
const state = () => automationEndpointStore.getState();
/**
 * `rest` replaces the default id as a whole: with `{}` the request has no id and is a
 * notification.
 */
const requestFor = (method: string, rest: object = { id: 1 }): string =>
  JSON.stringify({ jsonrpc: "2.0", method, ...rest });

let automation: ScriptedAutomation;
beforeAll(() => {
  registerDocumentModel();
  installModules([agentApiModule]);
});
beforeEach(() => {
  automation = new ScriptedAutomation();
  vi.stubGlobal("window", { korvath: { project: {}, automation } });
  automationEndpointStore.setState({ ...initial, available: true });
});
afterEach(() => void vi.unstubAllGlobals());

it("serves agents from the moment the page is there, until the user stops them", async () => {
  const disconnect = connectAutomationEndpoint(new ScriptedKernel());
  // Nothing has called `setEnabled` yet: the state comes from `status()`, as after a reload of the
  // page with the endpoint on.
  await vi.waitFor(() => expect(state()).toMatchObject({ enabled: true, url: ON.url, token: ON.token }));
  expect(JSON.parse(state().connectionText() ?? "")).toEqual({ url: ON.url, token: "secret" });

  expect(JSON.parse(await automation.send(requestFor("lease.acquire")))).toMatchObject({
    id: 1,
    result: { mine: true },
  });
  expect(await automation.send(requestFor("lease.get", {}))).toBe("");
  expect(state()).toMatchObject({ requestCount: 2, lastMethod: "lease.get" });
  expect(JSON.parse(await automation.send("{"))).toMatchObject({ id: null, error: { code: -32_700 } });
  expect(state()).toMatchObject({ requestCount: 3, lastMethod: null });
  // Without "jsonrpc" the request is refused, yet it is counted and its method is shown.
  await automation.send('{"method":"document.get"}');
  expect(state()).toMatchObject({ requestCount: 4, lastMethod: "document.get" });

  expect(currentLease()).toMatchObject({ holder: "external", label: "External agent" });
  // Stopping the lease must switch the endpoint off too: `onStop` calls `setEnabled(false)`, the
  // bridge answers OFF, and `connectionText` turns null.
  requestLeaseStop();
  await vi.waitFor(() =>
    expect([currentLease(), state().enabled, state().connectionText()]).toEqual([null, false, null]),
  );
  disconnect();
});

it("is switched by a command, and says why it could not be", async () => {
  const [command] = agentAccessCommands;
  const run = async (): Promise<void> => {
    command?.run(documentStore.getState());
    // `busy` is set before the first await, so it can be seen as soon as `run` returns.
    expect(state().busy).toBe(true);
    await vi.waitFor(() => expect(state().busy).toBe(false));
  };
  const availability = () => command?.availability(documentStore.getState());
  await run();
  expect([state().enabled, availability()]).toEqual([true, { enabled: true, recommended: true }]);
  // A switch that fails leaves `enabled` and `url` as they were and sets `error` alone, so the
  // notice says "still on".
  automation.setEnabled = async () => Promise.reject(new Error("No port is free"));
  const notices: string[] = [];
  setNotifier((text) => notices.push(text));
  await run();
  setNotifier(null);
  expect(notices).toEqual(["Agent access is still on: No port is free"]);
  expect(state()).toMatchObject({ enabled: true, url: ON.url, error: "No port is free" });

  vi.stubGlobal("window", {});
  automationEndpointStore.setState(initial);
  expect(availability()).toEqual({ enabled: false, reason: "Only available in the desktop app." });
});
