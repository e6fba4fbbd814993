/*
 * Puts the assistant's column into fixed states without a running assistant, by writing made-up
 * data straight into its store. Small builders turn short calls into complete events, and one
 * shared turn of events appears in most scenes, followed by what sets the scene apart. Two base
 * states, ready and running, supply the fields that scenes have in common. Showing a scene lays it
 * over the store's initial state and fills the list of conversations if that is empty.
 */
import type { AgentProvider } from "#foundation/model/assistant/agent-providers.ts";
import type { AssistantSession } from "#foundation/model/assistant/assistant-session.ts";
import { assistantSessionActions, assistantSessionStore } from "#interface/assistant/conversations/session-store.ts";
import type { AgentEvent } from "#interface/assistant/events/agent-event.ts";
import { BUILTIN_MODEL_CATALOGS } from "#interface/assistant/providers/model-catalog.ts";
import type { AssistantState, HarnessDiscovery, ModelCatalog } from "#interface/assistant/runtime/assistant-state.ts";
import { assistantStore } from "#interface/assistant/runtime/assistant-store.ts";

/**
 * The conditional type makes Omit act on each kind of event by itself. Applied to the whole union,
 * Omit would keep only the fields that all kinds share, and a command would lose its operationId.
 */
type Content<Event = AgentEvent> = Event extends AgentEvent
  ? Omit<Event, "schemaVersion" | "id" | "sequence" | "provider" | "threadId" | "createdAt">
  : never;

/**
 * Supplies the envelope fields that the contents leave out. Numbering starts at 0 in each call, so
 * a scene has to pass all its events to one call, or the ids would repeat.
 */
const events = (...contents: readonly Content[]): readonly AgentEvent[] =>
  contents.map((content, sequence) =>
    Object.assign(
      {
        schemaVersion: 1 as const,
        id: `event-${sequence}`,
        sequence,
        provider: "claude" as const,
        threadId: "thread",
        createdAt: "2026-01-01T10:00:00.000Z",
      },
      content,
    ),
  );

/**
 * The id comes from the role and the first 40 characters, so two messages in a scene must differ
 * within these.
 */
const said = (role: "user" | "assistant" | "system", text: string): Content => ({
  kind: "message",
  messageId: `${role}-${text.slice(0, 40)}`,
  role,
  text,
  streaming: false,
});

/**
 * The id joins the command with its output, or with its state if there is no output. That keeps
 * the two feature.create calls of the shared turn apart, and gives the running sketch.create an id
 * ending in "running".
 */
const did = (
  command: string,
  outputPreview?: string,
  state: "running" | "completed" | "failed" = "completed",
): Content => ({
  kind: "command",
  operationId: command + (outputPreview ?? state),
  command,
  state,
  ...(outputPreview !== undefined && { outputPreview }),
});

const found = (provider: AgentProvider, version: string): HarnessDiscovery => ({
  state: "available",
  identity: {
    provider,
    executableId: provider,
    canonicalExecutableHash: "",
    version,
    adapterVersion: "",
    capabilities: [],
  },
});

const CATALOG: ModelCatalog = {
  ...BUILTIN_MODEL_CATALOGS.claude,
  source: "cli",
  models: [
    { id: "opus", label: "Opus (latest)", contextWindow: 1_000_000, defaultEffort: "high" },
    { id: "sonnet", label: "Sonnet (latest)", contextWindow: 200_000 },
  ],
};

/**
 * The drawing is encoded into the address itself, so the gallery loads no image file.
 */
const PICTURE = {
  data: `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 3"><path fill="teal" d="M1 1h2v1H1z"/></svg>')}`,
  label: "Front",
};

/**
 * Covers the Markdown that an answer may contain: emphasis, a nested list, a heading, a table with
 * right-aligned numbers and a code block. The backticks are escaped because the text is itself a
 * template literal.
 */
const ANSWER = `The enclosure is ready. It has **two parts** and prints *without supports*:

1. \`Base\`, with four M2.5 posts
2. \`Lid\`
   - 12 slots of 2 × 18 mm
   - a 0.2 mm gap all round

### Sizes

| Part | Width | Depth | Height | Volume |
|---|---:|---:|---:|---:|
| Base | 92.0 mm | 64.0 mm | 28.0 mm | 31,204 mm³ |
| Lid | 92.0 mm | 64.0 mm | 3.2 mm | 14,870 mm³ |

\`\`\`
korvath-headless enclosure.orvk --export base.stl --export lid.stl
\`\`\`
Shall I add feet?`;

/**
 * The second feature.create fails through its output alone; its state is still "completed". The
 * output of view_render is part of its operation id, and the running scene repeats that id in the
 * key of its images, after "claude:thread:command:". Whoever changes this command or its output
 * must change that key too, or the picture loses its event.
 */
const TURN = [
  said("user", "An enclosure for a Raspberry Pi 5 with ventilation slots.\n\n@ Body “Board”"),
  did("skills_read · fdm-snap-fit-enclosures"),
  did("orvk_call · feature.create", '{"name": "Base", "featureId": "feature-extrude-1"}'),
  did("orvk_call · feature.create", '{"code":"featureFailed","message":"The shell is thicker than the body."}'),
  did("view_render · front", '{"annotations":{"kind":"faces"}}'),
];

/**
 * Shows one harness signed in, one signed out and one not found, so the three cases can be seen
 * side by side.
 */
const READY: Partial<AssistantState> = {
  available: true,
  unavailableReason: "",
  provider: "claude",
  discoveries: [
    found("codex", "codex-cli 0.177.3"),
    found("claude", "2.1.358 (Claude Code)"),
    { state: "missing", provider: "opencode", detail: "opencode was not found." },
  ],
  auth: new Map([
    ["claude", { signedIn: true, method: "Team" }],
    ["codex", { signedIn: false, method: null }],
  ]),
  catalog: CATALOG,
  catalogs: new Map([["claude", CATALOG]]),
  choice: { model: "opus", effort: "high" },
};

/**
 * Scenes that spread this stay busy and must set their own live events.
 */
const RUNNING: Partial<AssistantState> = {
  ...READY,
  busy: true,
  progress: { label: "Base", featureIds: [], at: 0 },
  lastImage: PICTURE,
};

/** What the assistant's column can look like, as the state of its store. */
export const CHAT_SCENES = {
  unavailable: { unavailableReason: "This build of the app has no assistant host." },
  missing: {
    ...READY,
    provider: null,
    discoveries: [
      { state: "missing", provider: "codex", detail: "codex was not found on the search path." },
      { state: "incompatible", provider: "claude", detail: "Version 0.9 is too old; install 2.0 or newer." },
    ],
  },
  empty: {
    ...READY,
    references: ["Body “Board”", "Face top of “Base”, planar, facing up"].map((label) => ({
      key: label,
      label,
      item: { kind: "body" as const, bodyId: label },
    })),
  },
  running: {
    ...RUNNING,
    live: events(...TURN, did("orvk_call · sketch.create", undefined, "running")),
    images: new Map([['claude:thread:command:view_render · front{"annotations":{"kind":"faces"}}', [PICTURE]]]),
    queued: [{ id: "1", text: "Then round all outer edges by 2 mm, please, but not those of the lid", references: [] }],
  },
  approval: {
    ...RUNNING,
    live: events(...TURN, {
      kind: "approval",
      requestId: "1",
      state: "pending",
      title: "The assistant wants to delete the step “Extrude 1” that you made.",
      destructive: true,
    }),
  },
  pick: {
    ...RUNNING,
    live: events(...TURN),
    pick: { id: "1", prompt: "Which faces get the slots?", kinds: ["face"], min: 1, max: 3 },
  },
  letters: {
    ...RUNNING,
    live: events(...TURN),
    pick: {
      id: "1",
      prompt: "On which side is the plug?",
      kinds: ["face"],
      min: 1,
      max: 1,
      candidates: ["left side, 64 × 28 mm", "right side, 64 × 28 mm"].map((note) => ({
        note,
        name: "Face side of “Base”, planar",
        item: { kind: "body", bodyId: "", name: "" },
        selection: { kind: "body", bodyId: "" },
      })),
    },
  },
  review: {
    ...READY,
    live: events(...TURN, said("assistant", ANSWER)),
    review: {
      addedFeatureIds: ["feature-1", "feature-2"],
      changedFeatureIds: ["feature-3"],
      removedFeatureCount: 0,
      newBodyIds: [],
      changedBodyIds: [],
      removedBodyIds: [],
      faces: [],
      faceCount: 18,
    },
    reviewUndoable: true,
  },
  errors: {
    ...READY,
    live: events(
      ...TURN,
      said("system", "The project was saved meanwhile."),
      { kind: "approval", requestId: "1", state: "denied", title: "Delete “Extrude 1”", destructive: true },
      { kind: "reasoning", reasoningId: "1", summary: "The shell must be thinner than the posts.", streaming: true },
      { kind: "turnState", state: "failed", detail: "retrying\nAPI Error: 401\nPlease run /login" },
      { kind: "error", code: "turnFailed", message: "Finish the running tool first.", recoverable: true },
    ),
  },
} satisfies Readonly<Record<string, Partial<AssistantState>>>;

/**
 * Because the scenes are checked with satisfies and not annotated, their names survive as literal
 * types, and a new scene joins this union by itself.
 */
export type ChatScene = keyof typeof CHAT_SCENES;

/**
 * The name doubles as the id, so names must be distinct. Only the first conversation counts as
 * interrupted.
 */
const SESSIONS: readonly AssistantSession[] = ["Enclosure for a Raspberry Pi 5 with ventilation slots", "Gearbox"].map(
  (name, index) => ({
    id: name,
    name,
    provider: "claude",
    createdAt: "2026-01-01T10:00:00.000Z",
    updatedAt: "2026-01-01T10:00:00.000Z",
    state: index === 0 ? "interrupted" : "idle",
    events: [],
  }),
);

/**
 * Read when the module loads, before a scene has been shown. Fields that the next scene does not
 * mention return to these values, so a review or a pick does not carry over.
 */
const initial = assistantStore.getState();

export function showChatScene(scene: ChatScene): void {
  // The scene comes last and wins over the defaults. The turn appears to have begun 65 seconds
  // ago, so a running clock starts beyond one minute.
  assistantStore.setState({ ...initial, open: true, turnStartedAt: Date.now() - 65_000, ...CHAT_SCENES[scene] });
  // Conversations already in the store are kept, and switching scenes does not add these two
  // again.
  if (assistantSessionStore.getState().sessions.length === 0) assistantSessionActions.replaceAll(SESSIONS);
}
