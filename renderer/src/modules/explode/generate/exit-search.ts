/*
 * Looks for directions in which parts can leave, one probe at a time, and records what was in the
 * way of each. The directions of every leaving part are listed up front; a try takes the next one,
 * works out the travel needed to get clear, and hands the parts near that way to the probe. The
 * record also tells which direction comes next, so tries for the same part must be awaited one
 * after the other.
 */
import { vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import { boundsCentre, type Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ExplodeUnit } from "#foundation/model/explode/scene/explode-scene.ts";
import { boundsOverlap, growBounds, shiftBounds } from "#foundation/model/explode/unit-bounds.ts";

import { carries, movingBounds, type DisassemblyModel } from "./disassembly-model.ts";
import type { ExitProbe } from "./exit-probe.ts";
import { exitDirections, travelToClear } from "./exits.ts";

/** A way out that was tried, and the parts that are in it with the travel at which they stop the part. */
export interface ProbedExit {
  readonly direction: Vec3;
  /**
   * Empty when nothing was found in the way.
   */
  readonly hits: ReadonlyMap<string, number>;
}

/** All that a part comes out of: the model, or a sub-assembly that has left it. */
interface Surroundings {
  readonly bounds: Bounds;
  /** The one that stays comes first. */
  readonly units: readonly ExplodeUnit[];
  readonly anchor: ExplodeUnit;
}

/**
 * Both the way and the other part's box grow by this, so parts up to about 1 apart along an axis
 * still become candidates.
 */
const PROBE_GROWTH = 0.5;

/** The way that the box goes. */
export const sweptBox = (bounds: Bounds, direction: Vec3, travel: number): Bounds =>
  joinBounds([bounds, shiftBounds(bounds, vecScale(direction, travel))]) ?? bounds;

/** Tries the ways out of parts, the likeliest first and each only once. */
export class ExitSearch {
  /** By the keys of the parts. */
  readonly probed = new Map<string, ProbedExit[]>();
  readonly #model: DisassemblyModel;
  readonly #probe: ExitProbe;
  readonly #onProgress: ((progress: number) => void) | undefined;
  /**
   * By holder, with undefined for the model itself, so that parts with the same holder share one
   * entry.
   */
  readonly #surroundings = new Map<ExplodeUnit | undefined, Surroundings>();
  readonly #exits: ReadonlyMap<ExplodeUnit, readonly Vec3[]>;
  readonly #exitCount: number;
  #probes = 0;

  constructor(
    model: DisassemblyModel,
    leaving: readonly ExplodeUnit[],
    probe: ExitProbe,
    onProgress?: (progress: number) => void,
  ) {
    this.#model = model;
    this.#probe = probe;
    this.#onProgress = onProgress;
    // Calls around, which reads the model, so the model has to be set before this.
    this.#exits = new Map(leaving.map((unit) => [unit, exitDirections(unit, boundsCentre(this.around(unit).bounds))]));
    this.#exitCount = [...this.#exits.values()].reduce((sum, { length }) => sum + length, 0);
  }

  around(unit: ExplodeUnit): Surroundings {
    const holder = this.#model.holders.get(unit);
    const surroundings = this.#surroundings.get(holder) ?? surroundingsOf(holder, this.#model);
    this.#surroundings.set(holder, surroundings);
    return surroundings;
  }

  triedFor({ key }: ExplodeUnit): readonly ProbedExit[] {
    return this.probed.get(key) ?? [];
  }

  /** Null when all ways out were tried. */
  async tryNext(unit: ExplodeUnit): Promise<ProbedExit | null> {
    const tried = this.triedFor(unit);
    // The number of tries is the index of the next direction: after two tries comes index 2. A
    // part that was not given as leaving has no list and yields null at once.
    const direction = this.#exits.get(unit)?.[tried.length];
    if (!direction) return null;
    const exit = { direction, hits: await this.#hitsOnWay(unit, direction) };
    // Recorded only once the probe has answered, so after a probe that throws, the same direction
    // is next again.
    this.probed.set(unit.key, [...tried, exit]);
    this.#probes += 1;
    // 10 of 40 exits give 0.25, and all 40 give 0.95 rather than 1.
    this.#onProgress?.(Math.min(0.95, this.#probes / this.#exitCount));
    return exit;
  }

  async #hitsOnWay(unit: ExplodeUnit, direction: Vec3): Promise<ReadonlyMap<string, number>> {
    const { units, gap } = this.#model;
    const { bounds: whole, units: others, anchor } = this.around(unit);
    const bounds = movingBounds(unit, units);
    const maxTravel = travelToClear(bounds, direction, whole, gap);
    const way = growBounds(sweptBox(bounds, direction, maxTravel), PROBE_GROWTH);
    // What the part carries moves along with it and so cannot block it.
    const candidates = others.filter(
      (other) =>
        other !== unit && !carries(unit, other) && boundsOverlap(growBounds(other.bounds, PROBE_GROWTH), way) !== null,
    );
    if (candidates.length === 0) return new Map();
    return this.#probe({ unit, bounds, direction, maxTravel, candidates, stopAt: anchor.key });
  }
}

function surroundingsOf(holder: ExplodeUnit | undefined, { units, datum, bounds }: DisassemblyModel): Surroundings {
  // The datum goes first because the probe takes candidates in order and stops once the anchor
  // blocks, which spares the questions about the rest.
  if (!holder) return { bounds, units: [datum, ...units.filter((unit) => unit !== datum)], anchor: datum };
  const inside = units.filter((unit) => carries(holder, unit));
  return { bounds: movingBounds(holder, inside), units: [holder, ...inside], anchor: holder };
}
