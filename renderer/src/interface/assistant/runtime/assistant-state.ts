import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import type { SelectionItem, SelectionKind } from "#foundation/model/selection/selection-item.ts";
import type { HarnessIdentity } from "#interface/host/assistant-bridge.ts";

import type { AgentEvent } from "../events/agent-event.ts";

export type HarnessDiscovery =
  | { readonly state: "available"; readonly identity: HarnessIdentity }
  | {
      readonly state: "notConfigured" | "missing" | "incompatible";
      readonly provider: AgentProvider;
      readonly detail: string;
      readonly version?: string;
    };

export interface AgentModel {
  readonly id: string;
  readonly label: string;
  /** Where the model has levels of its own. */
  readonly efforts?: readonly string[];
  readonly defaultEffort?: string;
  /** In tokens. */
  readonly contextWindow?: number;
}

export interface ModelCatalog {
  readonly provider: AgentProvider;
  readonly models: readonly AgentModel[];
  readonly efforts: readonly string[];
  readonly source: "builtin" | "cli";
}

/** Null takes the agent's default. */
export interface ModelChoice {
  readonly model: string | null;
  readonly effort: string | null;
}

export interface SignInState {
  /** Null where the agent doesn't say. */
  readonly signedIn: boolean | null;
  readonly method: string | null;
}

/** Something of the document that the user attached to a message. */
export interface MessageReference {
  readonly key: string;
  readonly label: string;
  readonly item: SelectionItem;
}

export interface QueuedMessage {
  readonly id: string;
  readonly text: string;
  readonly references: readonly MessageReference[];
}

export type PickKind = Extract<SelectionKind, "body" | "face" | "edge" | "sketchProfile" | "feature">;

/** What the agent receives for a picked item. */
export type PickItem = { readonly name: string } & (
  | { readonly kind: "body"; readonly bodyId: string }
  | { readonly kind: "face" | "edge"; readonly bodyId: string; readonly key: string }
  | { readonly kind: "sketchProfile"; readonly featureId: string; readonly regionKey?: string }
  | { readonly kind: "feature"; readonly featureId: string }
);

export interface PickCandidate {
  readonly item: PickItem;
  readonly selection: SelectionItem;
  readonly name: string;
  readonly note?: string;
}

/** A question to the user that an agent waits for. */
export interface WaitingPick {
  readonly id: string;
  readonly prompt: string;
  readonly kinds: readonly PickKind[];
  readonly min: number;
  readonly max: number;
  /** Each goes by a letter; without them the user selects in the view. */
  readonly candidates?: readonly PickCandidate[];
}

export type PickAnswer = "skip" | "use" | { readonly candidate: number };

/** The last change of the running turn. */
export interface TurnProgress {
  readonly label: string;
  readonly featureIds: readonly string[];
  /** Milliseconds since the epoch. */
  readonly at: number;
}

/** What a finished turn did to the document. */
export interface TurnReview {
  readonly addedFeatureIds: readonly string[];
  readonly changedFeatureIds: readonly string[];
  readonly removedFeatureCount: number;
  readonly newBodyIds: readonly string[];
  readonly changedBodyIds: readonly string[];
  readonly removedBodyIds: readonly string[];
  readonly faces: readonly { readonly bodyId: string; readonly faceKeys: readonly string[] }[];
  readonly faceCount: number;
}

/** A picture that the agent looked at, as a data address. */
export interface TurnImage {
  readonly data: string;
  readonly label: string;
}

export type PreferredProvider = AgentProvider | "auto";
export type AssistantSettingsTab = "general" | "skills";

export interface AssistantState {
  readonly available: boolean;
  /** Why the assistant can't be used; empty when it can. */
  readonly unavailableReason: string;
  /** Whether the chat is shown. */
  readonly open: boolean;
  readonly settings: AssistantSettingsTab | null;
  readonly discoveries: readonly HarnessDiscovery[];
  readonly discovering: boolean;
  readonly provider: AgentProvider | null;
  /** What isn't in the conversation's transcript yet. */
  readonly live: readonly AgentEvent[];
  /** Whether a turn runs. */
  readonly busy: boolean;
  readonly references: readonly MessageReference[];
  /** By the key of the chat's row that they belong to. */
  readonly images: ReadonlyMap<string, readonly TurnImage[]>;
  readonly pick: WaitingPick | null;
  readonly stopping: boolean;
  readonly queued: readonly QueuedMessage[];
  readonly progress: TurnProgress | null;
  readonly lastImage: TurnImage | null;
  /** Milliseconds since the epoch. */
  readonly turnStartedAt: number | null;
  readonly review: TurnReview | null;
  readonly reviewUndoable: boolean;
  /** Where the review's slider stands; null at the end. */
  readonly reviewScrub: number | null;
  readonly choice: ModelChoice;
  /** Of the selected agent. */
  readonly catalog: ModelCatalog | null;
  readonly catalogs: ReadonlyMap<AgentProvider, ModelCatalog>;
  readonly auth: ReadonlyMap<AgentProvider, SignInState>;
  readonly preferredProvider: PreferredProvider;
}

/** What the user interface can ask of the assistant. None of it throws: failures show up in the chat. */
export interface AssistantActions {
  openSettings(tab?: AssistantSettingsTab): void;
  closeSettings(): void;
  setPreferredProvider(provider: PreferredProvider): void;
  /** Answers whether the pick took it. */
  respondPick(pickId: string, answer: PickAnswer): boolean;
  setOpen(open: boolean): void;
  refresh(): Promise<void>;
  selectProvider(provider: AgentProvider): void;
  chooseModel(provider: AgentProvider, model: string | null): void;
  newSession(): void;
  selectSession(id: string): void;
  renameSession(id: string, name: string): void;
  deleteSession(id: string): void;
  /** Queues the text while a turn runs. Answers false when it is still to be sent. */
  send(text: string): Promise<boolean>;
  removeQueued(id: string): void;
  sendQueued(): Promise<void>;
  stop(): void;
  keepReview(): void;
  undoTurn(): void;
  scrubReview(position: number | null): void;
  setModel(model: string | null): void;
  setEffort(effort: string | null): void;
  loadCatalog(provider?: AgentProvider): Promise<void>;
  interrupt(): Promise<void>;
  continueTurn(): void;
  respondApproval(requestId: string, decision: "approved" | "denied"): boolean;
  addSelection(): void;
  removeReference(key: string): void;
}
