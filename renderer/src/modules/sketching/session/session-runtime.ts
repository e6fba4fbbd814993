import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";

import { EditQueue } from "./edit-queue.ts";
import type { SessionFields, SketchCameraRequest, SketchSession } from "./sketch-session.ts";

interface Fields {
  readonly get: () => SessionFields;
  readonly set: (patch: Partial<SessionFields>) => void;
}

/**
 * The work on one opened sketch. Once that is closed this has no session any more, so that answers of the solver that
 * are still under way change nothing, not even in the next sketch.
 */
export class Editing {
  readonly #fields: Fields;
  readonly #queue = new EditQueue();
  readonly #beside = new Set<Promise<unknown>>();
  #isClosed = false;
  /** The selection that the last edit made by itself. */
  selectedByEdit: readonly string[] | undefined;

  constructor(fields: Fields) {
    this.#fields = fields;
  }

  get session(): SketchSession | null {
    return this.#isClosed ? null : this.#fields.get().session;
  }

  close(): void {
    this.#isClosed = true;
  }

  change(patch: Partial<SketchSession> | ((session: SketchSession) => Partial<SketchSession>)): void {
    const { session } = this;
    if (session)
      this.#fields.set({ session: { ...session, ...(typeof patch === "function" ? patch(session) : patch) } });
  }

  /** A step finds the session as the one before it left it. */
  queue<Result>(step: (session: SketchSession) => Result | Promise<Result>): Promise<Result | undefined> {
    return this.#queue.add(() => (this.session ? step(this.session) : undefined));
  }

  /** At once, but not ahead of clicks that still wait for the solver: they were meant for the tool as it was. */
  inTurn(step: (session: SketchSession) => void): void {
    if (!this.#queue.isIdle) void this.queue(step);
    else if (this.session) step(this.session);
  }

  /** Solves that edits need not wait for. */
  beside(work: Promise<unknown>): void {
    this.#beside.add(work);
    void work.finally(() => this.#beside.delete(work));
  }

  /** Whether clicks and values still wait for the solver, so that the tool is yet to get where they lead it. */
  get isBehind(): boolean {
    return !this.#queue.isIdle;
  }

  /** Once the tool has got there. */
  whenCaughtUp(): Promise<void> {
    return this.#queue.settled();
  }

  async whenIdle(): Promise<void> {
    await Promise.all([this.#queue.settled(), ...this.#beside]);
    if (!this.#queue.isIdle || this.#beside.size > 0) await this.whenIdle();
  }
}

export interface SessionRuntime extends Fields {
  /** Of the open sketch, or of the last one. */
  editing: Editing;
}

export const cameraRequest = (
  { get }: SessionRuntime,
  mode: SketchCameraRequest["mode"],
  frame: PlaneFrame,
): SketchCameraRequest => ({ mode, frame, nonce: (get().camera?.nonce ?? 0) + 1 });

export const NO_SKETCH = "No sketch is being edited.";
