import type { Box3 } from "#foundation/geometry/box3.ts";
import { withArena } from "#kernel/library/arena.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { ShapeInfos, ValidityMode } from "#kernel/topology/shape-info.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { extent, type FaceMetricsCache } from "./face-metrics-cache.ts";
import { holdsVolume, touchesItself } from "./solid-validity.ts";

/** Runs a part of the work; a profiling session adds its time to the phase. */
export type Timed = <Result>(phase: "bounds" | "volume" | "validity" | "mesh", run: () => Result) => Result;

const STRICTNESS: Readonly<Record<ValidityMode, number>> = { closure: 0, faces: 1, full: 2 };

/** The measures of whole shapes, each found once for as long as the shape lives. */
export class ShapeMeasures {
  readonly #infos: ShapeInfos;
  readonly #metrics: FaceMetricsCache;
  readonly #topologyOf: (shape: TopoDS_Shape) => TopologyIndex;
  readonly #timed: Timed;

  constructor(
    infos: ShapeInfos,
    metrics: FaceMetricsCache,
    topologyOf: (shape: TopoDS_Shape) => TopologyIndex,
    timed: Timed = (_phase, run) => run(),
  ) {
    this.#infos = infos;
    this.#metrics = metrics;
    this.#topologyOf = topologyOf;
    this.#timed = timed;
  }

  boundsOf(shape: TopoDS_Shape): Box3 {
    return (this.#infos.of(shape).bounds ??= this.#measure("bounds", shape, (topology) =>
      this.#metrics.bounds(topology),
    ));
  }

  /** Infinite for a shape without faces. */
  diagonalOf(shape: TopoDS_Shape): number {
    return (this.#infos.of(shape).diagonal ??= extent(this.boundsOf(shape)));
  }

  volumeOf(shape: TopoDS_Shape): number {
    return (this.#infos.of(shape).volume ??= this.#measure("volume", shape, (topology) =>
      this.#metrics.volume(topology),
    ));
  }

  /** Whether the shape is a sound solid, as far as the mode looks; an earlier and stricter verdict holds. */
  isSolid(shape: TopoDS_Shape, mode: ValidityMode): boolean {
    const info = this.#infos.of(shape);
    if (!info.verdict || STRICTNESS[info.verdict.mode] < STRICTNESS[mode]) {
      const valid = this.#measure("validity", shape, (topology) => this.#metrics.valid(shape, topology, mode));
      info.verdict = { mode, valid };
    }
    return info.verdict.valid && holdsVolume(this.volumeOf(shape));
  }

  isSolidValid(shape: TopoDS_Shape): boolean {
    return this.isSolid(shape, "full");
  }

  /** Whether parts of the shape touch in a line, which no solid may. */
  touchesItself(shape: TopoDS_Shape): boolean {
    return touchesItself(this.#topologyOf(shape));
  }

  #measure<Result>(
    phase: "bounds" | "volume" | "validity",
    shape: TopoDS_Shape,
    run: (topology: TopologyIndex) => Result,
  ): Result {
    const topology = this.#topologyOf(shape);
    return this.#timed(phase, () => withArena(() => run(topology)));
  }
}
