import type {
  AssistantHostBridge,
  DesktopBridge,
  HostTransport,
  OpenedProject,
  OrcaAccess,
  WebBridgeControl,
} from "./desktop-bridge.ts";

/** The main process only passes on what agents print; the page's side of the bridge finds the listener. */
interface HarnessAccess extends Pick<HostTransport, "request"> {
  subscribe(hostSessionId: string): Promise<boolean>;
  unsubscribe(hostSessionId: string): Promise<boolean>;
  onPayload(listener: (hostSessionId: string, payload: unknown) => void): () => void;
}

/** The groups of the bridge that the main process answers. */
type Groups = Required<
  Pick<DesktopBridge, "window" | "project" | "recentFiles" | "slicers" | "automation" | "updates">
> & {
  orca: OrcaAccess;
  harness: HarnessAccess;
  assistant: Pick<AssistantHostBridge, "onToolRequest" | "respondTool">;
  webBridge: WebBridgeControl;
};

type KindsOf<Member> = {
  [Group in keyof Groups]: {
    [Name in keyof Groups[Group] & string]: Groups[Group][Name] extends Member ? `${Group}.${Name}` : never;
  }[keyof Groups[Group] & string];
}[keyof Groups];

type MemberOf<Kind> = Kind extends `${infer Group extends keyof Groups}.${infer Name}`
  ? Name extends keyof Groups[Group]
    ? Groups[Group][Name]
    : never
  : never;

/** What the page asks of the main process, named after its place in the bridge, such as "project.save". */
export type BridgeCalls = {
  [Kind in KindsOf<(...args: never[]) => Promise<unknown>>]: MemberOf<Kind>;
} & {
  /** The file that the program was started with; it is handed out once. */
  "project.takeLaunchFile": () => Promise<OpenedProject | null>;
  openWebPage: Required<DesktopBridge>["openWebPage"];
};

/** What the main process tells the page, named after the subscription that hears of it, such as "updates.onStatus". */
export type BridgeNotices = {
  [Kind in KindsOf<(listener: never) => () => void>]: MemberOf<Kind> extends (
    listener: (...args: infer Args) => void,
  ) => () => void
    ? Args
    : never;
};

type Unchecked<Args extends readonly unknown[]> = { [Index in keyof Args]: unknown };

/** The main process's side: what arrives from a page is checked before it is used. */
export type BridgeHandlers = {
  readonly [Kind in keyof BridgeCalls]: (
    ...args: Unchecked<Parameters<BridgeCalls[Kind]>>
  ) => Awaited<ReturnType<BridgeCalls[Kind]>> | ReturnType<BridgeCalls[Kind]>;
};

/** Tells the page something. Answers whether anything there listens for it. */
export type NotifyPage = <Kind extends keyof BridgeNotices>(
  kind: Kind,
  ...args: BridgeNotices[Kind]
) => Promise<boolean>;
