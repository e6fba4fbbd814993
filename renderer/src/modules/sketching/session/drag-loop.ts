import { add2, dist2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";
import type { DragTarget } from "#foundation/sketch-solver/solve-request.ts";
import { getSketchSolver } from "#store/sketch-solver.ts";

import { commitEdit } from "./commit-edit.ts";
import { resizeRim, type Rim } from "./drag-rim.ts";
import type { Editing, SessionRuntime } from "./session-runtime.ts";
import { turnsBack } from "./turns-back.ts";

/** Millimetres: solving anew shifts all by less. */
const MOVED = 1e-6;

/** One solve runs at a time; of the pointer's moves meanwhile only the last counts. */
class Drag {
  readonly #editing: Editing;
  readonly #pointIds: readonly string[];
  readonly #rim: Rim | undefined;
  #targets: readonly DragTarget[] | undefined;
  #solving: Promise<void> | undefined;
  /** The last good answer, and what it was asked with. */
  #shown: { readonly from: Sketch; readonly targets: readonly DragTarget[]; readonly sketch: Sketch } | undefined;

  constructor(editing: Editing, pointIds: readonly string[], rim?: Rim) {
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
    const rim = this.#rim;
    const [pull] = targets;
    if (!rim || !pull) return this.#followed(from, targets);
    const centre = pointOf(sketchIndex(from).entities, pull.pointId) ?? pull.target;
    const pointer = add2(rim.grab, sub2(pull.target, centre));
    // About a centre that can't move, an arc would only slide round, and one that is shared would take others along.
    const isHeld = this.#editing.session?.determined?.includes(pull.pointId) === true;
    const isShared = rim.round.kind === "circle" && sketchIndex(from).curvesAt(pull.pointId).length > 1;
    const resized = isHeld || isShared ? await resizeRim(rim, pointer, from, undefined) : undefined;
    return resized || isHeld ? resized : resizeRim(rim, pointer, from, await this.#followed(from, targets));
  }

  async #followed(from: Sketch, targets: readonly DragTarget[]): Promise<Sketch | undefined> {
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

export function dragActions(runtime: SessionRuntime) {
  let current: Drag | undefined;
  return {
    /** A circle or an arc that can't go along by its points, the centre first, is resized by its rim. */
    beginDrag: (pointIds: readonly string[], rim?: Rim): void => {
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
