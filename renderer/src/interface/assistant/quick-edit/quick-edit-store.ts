/*
 * Holds the quick edit card's state and carries its note to the assistant or the clipboard.
 * Opening the card copies the document's selection into it, and the first stroke starts a picture
 * of the view, which later strokes share. `send` and `copyPrompt` both go through `run`, which
 * admits one at a time, and both join picture and strokes in `attachMarkup`. The module variables
 * beside the store track the running capture, the document subscription and the last pointer
 * release.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { documentStore } from "#store/document/document-store.ts";
import { rememberProject } from "#store/document/remember-project.ts";
import { createStore } from "#store/observable.ts";

import { assistantActions } from "../runtime/assistant-actions.ts";
import { assistantStore } from "../runtime/assistant-store.ts";
import { mergeReferences, promptWithReferences, selectionReferences } from "../runtime/references.ts";

import type { Pixels, Stroke } from "./compose-markup.ts";
import { addMarkupAttachment, type MarkupAttachment } from "./markup-attachments.ts";
import { captureMarkupBackground } from "./markup-background.ts";

/**
 * In the unit of the stroke points, which run across the view as fractions: 0.5, 0.5 is its
 * middle.
 */
const SMALLEST_STEP = 0.002;
const FOLLOW_MS = 1500;
const COPIED_MS = 1600;

/** A note about a change, with what it is about and what was drawn over the view. */
export interface QuickEditState {
  readonly open: boolean;
  /** Whether the pointer draws over the view. */
  readonly drawing: boolean;
  readonly note: string;
  readonly strokes: readonly Stroke[];
  /** The view as it was when the drawing began. */
  readonly background: Pixels | null;
  readonly references: readonly SelectionItem[];
  /** What is under way. */
  readonly pending: "send" | "copy" | null;
  readonly error: string | null;
  readonly copied: boolean;
  /** Counts how often the note was asked to take the focus. */
  readonly focusRequest: number;
}

/**
 * `focusRequest` is left out so that closing keeps the count. Starting again at 0 could repeat a
 * number that was already seen, and the request would go unnoticed.
 */
const EMPTY: Omit<QuickEditState, "focusRequest"> = {
  open: false,
  drawing: false,
  note: "",
  strokes: [],
  background: null,
  references: [],
  pending: null,
  error: null,
  copied: false,
};

export const quickEditStore = createStore<QuickEditState>(() => ({ ...EMPTY, focusRequest: 0 }));
/**
 * Taken off the store once, so the functions below work on the same state that the interface
 * subscribes to.
 */
const { getState, setState } = quickEditStore;

/** The picture of the view that is being taken; replaced by null when nobody wants it any more. */
let capture: Promise<Pixels> | null = null;
let followsDocument = false;
/**
 * Before the first release the time since it is infinite, so no selection counts as made in the
 * view.
 */
let lastViewRelease = Number.NEGATIVE_INFINITY;

/** Selections that follow soon were made in the view. */
export function noteViewPointerUp(): void {
  lastViewRelease = performance.now();
}

/**
 * Subscribes at the first use and once only, however often the card is opened. The subscription
 * outlives the card, which is why the listener checks `open` itself.
 */
function followDocument(): void {
  if (followsDocument) return;
  followsDocument = true;
  documentStore.subscribe(({ selection, documentGeneration }, former) => {
    if (documentGeneration !== former.documentGeneration) {
      // It would ask the next project for a change of this one, with a picture of it.
      quickEditActions.close();
      return;
    }
    const { open, drawing, focusRequest } = getState();
    // After a release at 1000 ms, a selection at 2400 ms is followed and one at 2500 ms is not.
    const isFromView = performance.now() - lastViewRelease < FOLLOW_MS;
    if (selection === former.selection || !open || drawing || !isFromView) return;
    // An emptied selection clears the references too, but doesn't ask for the focus.
    setState({ references: selection, ...(selection.length > 0 && { focusRequest: focusRequest + 1 }) });
  });
}

async function startCapture(): Promise<void> {
  const started = captureMarkupBackground();
  capture = started;
  const background = await started;
  // `close` and `clearStrokes` set `capture` to null, and a later stroke may have begun another
  // one. A picture that arrives after that must not become the background of strokes it doesn't
  // belong to.
  if (capture !== started) return;
  capture = null;
  setState({ background });
}

export const quickEditActions = {
  // Replaces the references with the current selection but keeps the note and strokes. Without an
  // argument the drawing mode stays as it is.
  openBox({ drawing = getState().drawing }: { readonly drawing?: boolean } = {}): void {
    followDocument();
    const references = documentStore.getState().selection;
    setState(({ focusRequest }) => ({ open: true, drawing, references, error: null, focusRequest: focusRequest + 1 }));
  },
  close(): void {
    // Dropped along with the state; otherwise a picture still on its way would put a background
    // into the closed card.
    capture = null;
    setState(EMPTY);
  },
  setNote: (note: string): void => setState({ note, error: null }),
  setDrawing(drawing: boolean): void {
    followDocument();
    // Spreading `false` adds nothing, so switching the drawing off leaves `open` untouched.
    setState({ drawing, ...(drawing && { open: true }) });
  },
  beginStroke(point: Vec2): void {
    // Not awaited, so the stroke shows at once. While a picture exists or is being taken, further
    // strokes don't ask for another.
    if (!getState().background && !capture) void startCapture();
    setState(({ strokes }) => ({ open: true, strokes: [...strokes, { points: [point] }] }));
  },
  extendStroke(point: Vec2): void {
    const { strokes } = getState();
    const stroke = strokes.at(-1);
    const last = stroke?.points.at(-1);
    // Measured from the last point that was kept, not from the last move, so slow movement still
    // adds up to a new point.
    if (!stroke || !last || Math.hypot(point[0] - last[0], point[1] - last[1]) < SMALLEST_STEP) return;
    setState({ strokes: strokes.with(strokes.length - 1, { points: [...stroke.points, point] }) });
  },
  eraseLastStroke(): void {
    const strokes = getState().strokes.slice(0, -1);
    // Removing the only stroke also drops the background, so the next drawing gets a fresh picture
    // of the view.
    if (strokes.length > 0) setState({ strokes });
    else quickEditActions.clearStrokes();
  },
  clearStrokes(): void {
    capture = null;
    setState({ strokes: [], background: null });
  },
  send: (): Promise<void> =>
    run("send", async (note) => {
      const { available, unavailableReason } = assistantStore.getState();
      if (!available) throw new Error(unavailableReason || "The assistant is not available here.");
      // Taken before the wait for the picture, so that a message isn't sent after the project has
      // changed meanwhile.
      const isStillOpen = rememberProject();
      const attachment = await attachMarkup();
      if (!isStillOpen()) return;
      const added = currentReferences();
      assistantStore.setState(({ references }) => ({ references: mergeReferences(references, added) }));
      assistantActions.setOpen(true);
      const sent = assistantActions.send(attachment ? `${note}\n\n${attachmentLine(attachment)}` : note);
      // Must come before `close`: it copies note, strokes and references before its first `await`,
      // and closing empties them.
      void bringBackIfRefused(sent);
      quickEditActions.close();
    }),
  copyPrompt: (): Promise<void> =>
    run("copy", async (note) => {
      // Read before the wait for the picture, so file name and references come from the same
      // moment.
      const document = documentStore.getState();
      const references = promptWithReferences("", currentReferences(), document).prompt.trim();
      const attachment = await attachMarkup();
      const lines = [
        note,
        "",
        `File: ${document.projectName}.orvk (open in VovaroVAD Korvath; reach it through its agent API or MCP server)`,
        ...(references === "" ? [] : [references]),
        ...(attachment
          ? [
              `Markup: the user drew on the view (attachment "${attachment.id}" in the app; not included in copied text).`,
            ]
          : []),
      ];
      await navigator.clipboard.writeText(lines.join("\n"));
      setState({ copied: true });
      setTimeout(() => setState({ copied: false }), COPIED_MS);
    }),
};

/** One after the other, and only with a note. What fails leaves the card as it is. */
async function run(pending: "send" | "copy", action: (note: string) => Promise<void>): Promise<void> {
  const note = getState().note.trim();
  // Nothing is awaited between this check and setting `pending`, so a second call can't slip in. A
  // note of spaces counts as empty.
  if (note === "" || getState().pending) return;
  setState({ pending, error: null });
  try {
    await action(note);
  } catch (error) {
    setState({ error: errorText(error) });
  } finally {
    setState({ pending: null });
  }
}

/** The chat says why the assistant could not take it. */
async function bringBackIfRefused(sent: Promise<boolean>): Promise<void> {
  const { note, strokes, background, references } = getState();
  const isStillOpen = rememberProject();
  const isTaken = await sent;
  // A card that was opened again in the meantime keeps its new content.
  if (!isTaken && isStillOpen() && !getState().open) setState({ open: true, note, strokes, background, references });
}

function currentReferences() {
  const document = documentStore.getState();
  return selectionReferences(getState().references, document);
}

/** Null when nothing was drawn. */
async function attachMarkup(): Promise<MarkupAttachment | null> {
  const { strokes, background } = getState();
  if (strokes.length === 0) return null;
  // Takes the finished picture, else waits for the one under way, else asks for one now. Sending
  // right after the first stroke therefore needs no second capture.
  return addMarkupAttachment(background ?? (await (capture ?? captureMarkupBackground())), strokes);
}

const attachmentLine = ({ id, width, height }: MarkupAttachment): string =>
  `Attachment: markup image "${id}" (${width}×${height}) — the user's view with the strokes they drew (red-orange) to show where they mean. Look at it first: orvk_call {"method": "assistant.attachment", "params": {"id": "${id}"}}.`;
