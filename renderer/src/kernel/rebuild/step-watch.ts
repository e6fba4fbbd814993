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
/** For one body. */
const SHOWING_LIMIT_MS = 90_000;
const HEARTBEAT_MS = 500;
/** A step that has waited out its time for the second library may still finish its own work. */
const GRACE_MS = 4000;

/**
 * A call of the library can't be interrupted from inside its thread. A step that may never come back therefore tells
 * the window its limit, and goes on telling it for as long as the thread is merely waiting.
 */
export class StepWatch {
  /** Hears null when the step is over. */
  listener: ((limit: StepLimit | null) => void) | undefined;
  /** What the user may do about the present step if it fails badly. */
  advice = USUAL_ADVICE;
  private hash: string | undefined;
  private toldAt = -Infinity;
  /** What to advise, by the hashes of the steps. */
  private readonly limitedSteps = new Map<string, string>();
  private heartbeat: ReturnType<typeof setInterval> | undefined;

  begin(hash: string): void {
    this.hash = hash;
    this.advice = USUAL_ADVICE;
  }

  /** Counts from now, in the place of an earlier limit of the same step. */
  limit(limitMs: number, advice = USUAL_ADVICE): void {
    this.advice = advice;
    const { hash, listener } = this;
    if (hash === undefined || !listener) return;
    this.limitedSteps.set(hash, advice);
    this.toldAt = performance.now();
    const deadline = performance.now() + limitMs;
    const tell = () => listener({ hash, limitMs, advice, silenceMs: Math.max(GRACE_MS, deadline - performance.now()) });
    clearInterval(this.heartbeat);
    this.heartbeat = setInterval(tell, HEARTBEAT_MS);
    tell();
  }

  /** A body on which such a step has worked may be as hard to measure and to mesh; the other steps don't count. */
  beginShowing(steps: readonly string[]): void {
    const hash = steps.find((step) => this.limitedSteps.has(step));
    if (hash === this.hash && performance.now() - this.toldAt < HEARTBEAT_MS) return;
    this.end();
    if (hash === undefined) return;
    this.begin(hash);
    this.limit(SHOWING_LIMIT_MS, this.limitedSteps.get(hash));
  }

  end(): void {
    if (this.heartbeat !== undefined) this.listener?.(null);
    clearInterval(this.heartbeat);
    this.heartbeat = undefined;
    this.hash = undefined;
  }
}
