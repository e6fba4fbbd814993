import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";
import type { DragTarget } from "#foundation/sketch-solver/solve-request.ts";
import { getSketchSolver } from "#store/sketch-solver.ts";

import { commitEdit } from "./commit-edit.ts";
import type { Editing, SessionRuntime } from "./session-runtime.ts";
import { turnsBack } from "./turns-back.ts";

/** Of the size that a dragged rim has for now; it is never kept. */
const RIM_SIZE = "rim";

/** Millimetres: solving anew shifts all by less. */
const MOVED = 1e-6;

/** One solve runs at a time; of the pointer's moves meanwhile only the last counts. */
class Drag {
  readonly #editing: Editing;
  readonly #pointIds: readonly string[];
  /** The circle that goes through the pointer, where its centre can't follow. */
  readonly #rim: string | undefined;
  #targets: readonly DragTarget[] | undefined;
  #solving: Promise<void> | undefined;
  /** The last good answer, and what it was asked with. */
  #shown: { readonly from: Sketch; readonly targets: readonly DragTarget[]; readonly sketch: Sketch } | undefined;

  constructor(editing: Editing, pointIds: readonly string[], rim?: string) {
    this.#editing = editing;
    this.#pointIds = pointIds;
    this.#rim = rim;
  }

  moveTo(positions: readonly Vec2[]): void {
    this.#targets = this.#pointIds.flatMap((pointId, i) => (positions[i] ? [{ pointId, target: positions[i] }] : []));
    if (this.#solving) return;
    this.#solving = this.#follow().finally(() => (this.#solving = undefined));
    this.#editing.beside(this.#solving);
  }

  /** Takes its place in the queue at once, so that a Finish right after it comes second. */
  release(): Promise<void> {
    const editing = this.#editing;
    return editing.queue(async ({ sketch }) => {
      await this.#solving;
      // A preview from before another edit would take that back.
      if (this.#shown && this.#shown.from !== sketch) await this.#solve(sketch, this.#shown.targets);
      const shown = this.#shown;
      if (shown?.from === sketch && hasMoved(shown.sketch, sketch)) {
        await commitEdit(editing, { sketch: shown.sketch, optional: [] });
      }
      if (shown && editing.session?.dragPreview === shown.sketch) editing.change({ dragPreview: null });
    });
  }

  /** Answers whether there was still a sketch to put back. */
  drop(): boolean {
    this.#targets = undefined;
    this.#editing.change({ dragPreview: null });
    return this.#editing.session !== null;
  }

  async #follow(): Promise<void> {
    const targets = this.#targets;
    // Always from the committed sketch: the solver keeps its system for as long as that stays the same.
    const from = this.#editing.session?.sketch;
    if (!targets || !from) return;
    await this.#solve(from, targets);
    if (this.#targets !== targets) await this.#follow();
  }

  /** Nothing where the constraints can't follow. */
  async #dragged(from: Sketch, targets: readonly DragTarget[]): Promise<Sketch | undefined> {
    if (this.#rim !== undefined) return resized(from, this.#rim, targets);
    const solve = async (start: Sketch): Promise<Sketch | undefined> => {
      const { status, sketch } = await getSketchSolver().solve({ sketch: start, drag: targets });
      return status === "ok" ? sketch : undefined;
    };
    const nearest = await solve(from);
    const shown = this.#shown;
    if (!nearest || shown?.from !== from || !turnsBack(nearest, shown.sketch)) return nearest;
    // Far from where a slot was, the nearest one is inside out: it goes on from where it is shown.
    const next = await solve(shown.sketch);
    return next && !turnsBack(next, shown.sketch) ? next : undefined;
  }

  async #solve(from: Sketch, targets: readonly DragTarget[]): Promise<void> {
    try {
      const sketch = await this.#dragged(from, targets);
      // Without targets the drag was dropped meanwhile.
      if (!sketch || !this.#targets) return;
      this.#shown = { from, targets, sketch };
      this.#editing.change({ dragPreview: sketch });
    } catch {
      // The last preview stays, as where the constraints can't follow.
    }
  }
}

function hasMoved(after: Sketch, before: Sketch): boolean {
  const earlier = entityMap(before);
  return after.entities.some((entity) => {
    const was = earlier.get(entity.id);
    if (entity.kind === "point" && was?.kind === "point") return dist2([entity.x, entity.y], [was.x, was.y]) > MOVED;
    return entity.kind === "circle" && was?.kind === "circle" && Math.abs(entity.radius - was.radius) > MOVED;
  });
}

/** With the circle as large as the pointer is away from its centre, which is the dragged point. */
async function resized(from: Sketch, circle: string, [pull]: readonly DragTarget[]): Promise<Sketch | undefined> {
  const centre = pull && pointOf(sketchIndex(from).entities, pull.pointId);
  const value = centre ? dist2(centre, pull.target) : 0;
  if (value < MIN_FEATURE_SIZE) return undefined;
  const size = { id: RIM_SIZE, name: RIM_SIZE, kind: "radius", refs: [circle], value } as const;
  const answer = await getSketchSolver().solve({ sketch: { ...from, dimensions: [...from.dimensions, size] } });
  if (answer.status !== "ok") return undefined;
  return { ...answer.sketch, dimensions: answer.sketch.dimensions.filter(({ id }) => id !== RIM_SIZE) };
}

export function dragActions(runtime: SessionRuntime) {
  let current: Drag | undefined;
  return {
    /** With a rim, the one point is its centre, which stays, and the circle goes through where it is dragged to. */
    beginDrag: (pointIds: readonly string[], rim?: string): void => {
      if (pointIds.length > 0) current = new Drag(runtime.editing, pointIds, rim);
    },
    /** One position for each dragged point. */
    drag: (targets: readonly Vec2[]): void => current?.moveTo(targets),
    /** The whole drag is one step of undo. */
    endDrag: async (): Promise<void> => {
      const released = current;
      current = undefined;
      await released?.release();
    },
    /** Leaves all as it was before the drag; false when there is none. */
    dropDrag: (): boolean => {
      const dropped = current;
      current = undefined;
      return dropped?.drop() ?? false;
    },
  };
}
