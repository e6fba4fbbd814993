import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";

/** An agent program that was found on this computer. Whoever starts it checks the hash again. */
export interface HarnessIdentity {
  readonly provider: AgentProvider;
  readonly executableId: string;
  /** SHA-256 in hexadecimal. */
  readonly canonicalExecutableHash: string;
  readonly version: string;
  readonly adapterVersion: string;
  readonly capabilities: readonly string[];
  readonly appServerSchema?: { readonly version: string; readonly hash: string };
}

/** What the window asks of the host that runs agent programs; the host checks every field. */
export type HostRequest =
  | {
      readonly kind: "discover";
      readonly provider: AgentProvider;
      readonly executableNames: readonly string[];
      readonly versionArgs: readonly string[];
      readonly timeoutMs: number;
      readonly maxOutputBytes: number;
    }
  | { readonly kind: "listModels" | "authStatus"; readonly identity: HarnessIdentity }
  | {
      readonly kind: "openSession";
      readonly identity: HarnessIdentity;
      readonly mode: string;
      readonly systemPrompt: string;
      readonly scope: SessionScope;
      readonly experimentalApi: boolean;
      readonly initialization?: readonly object[];
      readonly resumeThreadId?: string;
    }
  | {
      readonly kind: "sendTurn";
      readonly sessionId: string;
      readonly turnId: string;
      readonly prompt: string;
      readonly model?: string;
      readonly effort?: string;
    }
  | { readonly kind: "interrupt" | "resume"; readonly sessionId: string; readonly turnId?: string }
  | { readonly kind: "approval"; readonly sessionId: string; readonly requestId: string; readonly decision: string }
  | { readonly kind: "closeSession"; readonly sessionId: string };

export interface SessionScope {
  readonly workspaceCapabilityId: string;
  readonly filesystem: "readOnly";
  readonly network: "providerOnly";
  readonly destructiveCommands: "productApprovalRequired";
}

/** The window checks the fields that it needs: a host may be another program. */
export interface HostAnswer {
  readonly kind: string;
  readonly [field: string]: unknown;
}

/** The road to a host. A refusal rejects with the host's sentence. */
export interface HostTransport {
  request(request: HostRequest): Promise<HostAnswer>;
  /** The listener gets every payload of that session; the answer ends the subscription. */
  subscribe(hostSessionId: string, listener: (payload: unknown) => void): Promise<() => void>;
}

/** A call of a tool by a running agent; `name` is "tools/list" when it asks what there is. */
export interface ToolRequest {
  readonly threadId: string;
  readonly name: string;
  readonly arguments: unknown;
}

export type ToolContent =
  | { readonly type: "text"; readonly text: string }
  | { readonly type: "image"; readonly data: string; readonly mimeType: "image/png" };

export interface ToolResult {
  readonly content: readonly ToolContent[];
  readonly isError?: true;
}

/** The window's connection to whatever runs the agents: the desktop program, or a bridge that a browser has paired with. */
export interface AssistantHostBridge {
  readonly harness: HostTransport;
  onToolRequest(listener: (id: string, request: ToolRequest) => void): () => void;
  /** A `ToolResult`, or the list of tools. */
  respondTool(id: string, result: object): Promise<void>;
  close?(): void;
  /** Hears once that the program has stopped, and all its agents with it. The desktop program outlives its window. */
  onStopped?(listener: () => void): void;
  /** Only the desktop program has it. */
  readonly webBridge?: WebBridgeControl;
}

/** Lets the web app use the agents of this computer. */
export interface WebBridgeControl {
  status(): Promise<WebBridgeStatus>;
  setEnabled(enabled: boolean): Promise<WebBridgeStatus>;
}

export interface WebBridgeStatus {
  readonly enabled: boolean;
  /** Null while it is off, as is the code. */
  readonly url: string | null;
  readonly pairingCode: string | null;
  /** How many pages are paired. */
  readonly clients: number;
  /** Why it last failed to start. */
  readonly error: string | null;
}

/** Pairs a page in a browser with the bridge program on the same computer. */
export interface AssistantBridgeClient {
  /** Where it looks for the bridge. */
  readonly url: string;
  /** `loud` lets the browser ask the user for access to the local network. */
  probe(options: { readonly loud: boolean }): Promise<{ readonly found: boolean }>;
  /** Takes the code as the user typed it. */
  pair(code: string): Promise<AssistantHostBridge>;
  forget(): void;
  /** The connection of an earlier pairing, if there is one still. */
  restore(): Promise<AssistantHostBridge | null>;
}
