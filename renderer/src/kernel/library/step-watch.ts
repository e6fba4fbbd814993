import { FeatureError } from "./kernel-errors.ts";
import { workSigns } from "./work-signs.ts";

export interface StepLimit {
  /** Names the step together with all before it. */
  readonly hash: string;
  /** Unless there is another word by then, the worker is stuck in this step. */
  readonly silenceMs: number;
  /** What the step was given as a whole. */
  readonly limitMs: number;
  /** What the user may do about it. */
  readonly advice: string;
}

const USUAL_ADVICE = "try other values or references";
/**
 * For steps that set no limit. Parts that people make take seconds, on a busy machine up to half a minute; and an agent,
 * which waits for five minutes, still hears what went wrong.
 */
const USUAL_LIMIT_MS = 240_000;
/** For one body on which a step with a limit of its own has worked. */
const SHOWING_LIMIT_MS = 90_000;
const HEARTBEAT_MS = 500;
/** A step that looks at the clock ends by itself, once a call of the library is done. */
const GRACE_MS = 2000;

const STOPPED = "This step was stopped after ";

/** What the user reads of a step that took too long. */
export const stoppedStep = ({ limitMs, advice }: Pick<StepLimit, "limitMs" | "advice">): string =>
  `${STOPPED}${Math.round(limitMs / 1000)} s; ${advice}`;

/** Whether an error says so. */
export const isStoppedStep = (message: string): boolean => message.startsWith(STOPPED);

/**
 * A call of the library can't be interrupted from inside its thread, and some never come back. Each step therefore tells
 * the window its limit, and goes on telling it for as long as the thread is merely waiting.
 */
export class StepWatch {
  /** Hears null when the step is over. */
  listener: ((limit: StepLimit | null) => void) | undefined;
  /** What the user may do about the present step if it fails badly. */
  advice = USUAL_ADVICE;
  #hash: string | undefined;
  #limitMs = Infinity;
  #deadline = Infinity;
  #toldAt = -Infinity;
  /** While there are any, each sign of work begins the limit anew. */
  #signsLeft = 0;
  /** By the hashes of the steps. */
  readonly #limitedSteps = new Map<string, { readonly advice: string; readonly mostSigns: number }>();
  #heartbeat: ReturnType<typeof setInterval> | undefined;

  begin(hash: string, limitMs = USUAL_LIMIT_MS): void {
    this.#hash = hash;
    this.#signsLeft = 0;
    this.#announce(limitMs, USUAL_ADVICE);
  }

  get timeLeftMs(): number {
    return this.#deadline - performance.now();
  }

  /** Waits for what says nothing about the step, such as a download. */
  async waitUncounted(event: Promise<unknown>): Promise<void> {
    const start = performance.now();
    await event;
    this.#deadline += performance.now() - start;
  }

  /** Fails a step that is late, which costs less than to have its worker ended. Worth a call before longer work. */
  requireTime(): void {
    const { advice } = this;
    const limitMs = this.#limitMs;
    if (this.timeLeftMs <= 0) throw new FeatureError(stoppedStep({ limitMs, advice }));
  }

  /** Counts from now, in the place of an earlier limit of the same step. */
  limit(limitMs: number, advice = USUAL_ADVICE): void {
    this.#limitStep(limitMs, advice, 0);
  }

  /**
   * For work that takes as long as its input is large. Limits each pause between two signs of work, and their number: a
   * busy machine slows the work down, but makes no more of it.
   */
  limitPauses(limitMs: number, mostSigns: number, advice: string): void {
    this.#limitStep(limitMs, advice, mostSigns);
  }

  /** A body on which a step with its own limit has worked may be as hard to measure and to mesh. */
  beginShowing(steps: readonly string[]): void {
    const hash = steps.find((step) => this.#limitedSteps.has(step)) ?? steps[0];
    if (hash === this.#hash && performance.now() - this.#toldAt < HEARTBEAT_MS) return;
    this.#hash = hash;
    const limited = this.#limitedSteps.get(hash ?? "");
    this.#signsLeft = limited?.mostSigns ?? 0;
    if (limited) this.#announce(SHOWING_LIMIT_MS, limited.advice);
    else this.#announce(USUAL_LIMIT_MS, USUAL_ADVICE);
  }

  end(): void {
    if (this.#heartbeat !== undefined) this.listener?.(null);
    clearInterval(this.#heartbeat);
    this.#heartbeat = undefined;
    this.#hash = undefined;
    this.#deadline = Infinity;
    this.#signsLeft = 0;
    workSigns.listener = undefined;
  }

  #limitStep(limitMs: number, advice: string, mostSigns: number): void {
    if (this.#hash !== undefined && this.listener) this.#limitedSteps.set(this.#hash, { advice, mostSigns });
    this.#signsLeft = mostSigns;
    this.#announce(limitMs, advice);
  }

  readonly #noteWork = (): void => {
    if (this.#signsLeft <= 0) return;
    this.#signsLeft -= 1;
    if (this.#signsLeft === 0) this.#announce(this.#limitMs, this.advice, 0);
    else if (performance.now() - this.#toldAt >= HEARTBEAT_MS) this.#announce(this.#limitMs, this.advice);
  };

  #announce(limitMs: number, advice: string, leftMs = limitMs): void {
    const { listener } = this;
    const hash = this.#hash;
    this.advice = advice;
    if (hash === undefined) return;
    this.#limitMs = limitMs;
    this.#toldAt = performance.now();
    this.#deadline = this.#toldAt + leftMs;
    workSigns.listener = this.#signsLeft > 0 ? this.#noteWork : undefined;
    if (!listener) return;
    const tell = () => {
      const silenceMs = GRACE_MS + Math.max(0, this.timeLeftMs);
      listener({ hash, limitMs, advice, silenceMs });
    };
    clearInterval(this.#heartbeat);
    this.#heartbeat = setInterval(() => {
      // The thread waits for another one, which has a limit of its own.
      if (this.#signsLeft > 0) this.#deadline = performance.now() + limitMs;
      tell();
    }, HEARTBEAT_MS);
    tell();
  }
}
