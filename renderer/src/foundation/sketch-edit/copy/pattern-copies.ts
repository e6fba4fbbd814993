import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityPointIds, isCurveEntity } from "#foundation/model/sketch/entities.ts";
import type { CurveEntity, SketchConstraint, SketchPattern } from "#foundation/model/sketch/sketch.ts";

import type { SketchComposer } from "../composer.ts";

import { addCurveCopy, curveOnImages, type PointImages } from "./copy-entity.ts";
import type { PatternSources } from "./sources.ts";

/** What holds a copied point: the point before it, and the movement that leads on from there. */
interface PointTie {
  readonly kind: "translate" | "rotate";
  readonly from: string;
  readonly by: readonly string[];
  /** The angle of "rotate", in degrees. */
  readonly value?: number;
}

/**
 * Makes the copies of a pattern, instance by instance. Those that the pattern has already stay: steps that use their
 * regions, and constraints that people set on them, hold when the pattern changes. The curves in `settled` have all the
 * copies that people want of them.
 */
export class PatternCopies {
  readonly #composer: SketchComposer;
  readonly #sources: PatternSources;
  readonly #ties = new Map<string, SketchConstraint>();
  readonly #curves = new Map<string, CurveEntity>();
  /** The ids of copies that are gone, or will be. */
  readonly #earlier: Map<string, string>;
  readonly #settled: ReadonlySet<string>;
  /** The ids of all copies, in order. */
  readonly created: string[] = [];

  constructor(
    composer: SketchComposer,
    sources: PatternSources,
    { created = [], earlier = {} }: Partial<Pick<SketchPattern, "created" | "earlier">> = {},
    settled: ReadonlySet<string> = new Set(),
  ) {
    this.#composer = composer;
    this.#sources = sources;
    this.#earlier = new Map(Object.entries(earlier));
    this.#settled = settled;
    const copies = new Set(created);
    const originals = new Map<string, string>();
    for (const constraint of composer.constraints.items) {
      const [from = "", copy = "", ...by] = constraint.refs;
      if (!copies.has(copy)) continue;
      if (constraint.kind === "equal") originals.set(copy, from);
      else if (constraint.kind === "translate" || constraint.kind === "rotate") {
        this.#ties.set(tieKey({ kind: constraint.kind, from, by }), constraint);
        this.#earlier.set(tieKey({ kind: constraint.kind, from, by }), copy);
      }
    }
    for (const id of created) {
      const curve = composer.entities.get(id);
      if (!isCurveEntity(curve)) continue;
      this.#curves.set(curveKey(curve, originals.get(id)), curve);
      this.#earlier.set(curveKey(curve, originals.get(id)), id);
    }
  }

  /** What to remember of the copies that there are no more. */
  get earlier(): Pick<SketchPattern, "earlier"> {
    const present = new Set(this.created);
    const gone = [...this.#earlier].filter(([, id]) => !present.has(id));
    return gone.length > 0 ? { earlier: Object.fromEntries(gone) } : {};
  }

  /** `copyPoint` gives each source point's copy. */
  addInstance(copyPoint: (source: string) => string): PointImages {
    const instance = new Map(this.#sources.pointIds.map((source) => [source, copyPoint(source)]));
    for (const curve of this.#sources.curves) {
      const image = curveOnImages(curve, instance);
      if (!image) continue;
      const key = curveKey(image, curve.id);
      const known = this.#curves.get(key)?.id;
      if (known === undefined && this.#settled.has(curve.id)) continue;
      const copy = known ?? addCurveCopy(this.#composer, curve, image, this.#earlierId(key));
      this.#curves.delete(key);
      this.created.push(copy);
    }
    return instance;
  }

  addPoint(tie: PointTie, position: Vec2): string {
    const copy = this.#movedCopy(tie, position) ?? this.#newCopy(tie, position);
    this.created.push(copy);
    return copy;
  }

  #movedCopy(tie: PointTie, [x, y]: Vec2): string | undefined {
    const constraint = this.#ties.get(tieKey(tie));
    const point = this.#composer.entities.get(constraint?.refs[1] ?? "");
    if (!constraint || point?.kind !== "point") return undefined;
    if (tie.value !== undefined && tie.value !== constraint.value) {
      this.#composer.constraints.set({ ...constraint, value: tie.value });
      this.#composer.entities.set({ ...point, x, y });
    }
    return point.id;
  }

  #newCopy(tie: PointTie, [x, y]: Vec2): string {
    const { kind, from, by, value } = tie;
    const copy = this.#composer.add({
      id: this.#earlierId(tieKey(tie)) ?? this.#composer.id("p"),
      kind: "point",
      x,
      y,
    });
    const refs = [from, copy, ...by];
    this.#composer.constraints.set({
      id: this.#composer.id("k"),
      kind,
      refs,
      ...(value !== undefined && { value }),
    });
    return copy;
  }

  #earlierId(key: string): string | undefined {
    const id = this.#earlier.get(key);
    return id === undefined || this.#composer.entities.get(id) ? undefined : id;
  }
}

const tieKey = ({ kind, from, by }: PointTie): string => [kind, from, ...by].join(" ");

/** Circles about one centre differ only in what they are copies of. */
const curveKey = (curve: CurveEntity, original: string | undefined): string =>
  [curve.kind, curve.kind === "circle" ? original : "", ...entityPointIds(curve)].join(" ");
