import type { Velocity } from "./touch-gesture.ts";

interface Sample {
  readonly x: number;
  readonly y: number;
  /** In milliseconds. */
  readonly t: number;
}

const WINDOW_MS = 80;

/** How fast a finger moves when it leaves the screen. */
export class ReleaseVelocity {
  #samples: readonly Sample[] = [];

  restart(...samples: readonly Sample[]): void {
    this.#samples = samples;
  }

  add(sample: Sample): void {
    const samples = [...this.#samples, sample];
    const firstRecent = samples.findIndex(({ t }) => sample.t - t <= WINDOW_MS);
    // Two samples always stay, or a slow device would never report a speed.
    this.#samples = samples.slice(Math.min(firstRecent, samples.length - 2));
  }

  at(t: number): Velocity {
    const [oldest] = this.#samples;
    const newest = this.#samples.at(-1);
    if (!oldest || !newest || t - newest.t > WINDOW_MS || newest.t <= oldest.t) return { vx: 0, vy: 0 };
    const duration = newest.t - oldest.t;
    return { vx: (newest.x - oldest.x) / duration, vy: (newest.y - oldest.y) / duration };
  }
}
