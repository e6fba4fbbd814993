import type { GcsSystem } from "@salusoft89/planegcs";

import type { SolverEllipse, SolverLine, SolverPoint, Unknown } from "./unknowns.ts";

type Handle = ReturnType<GcsSystem["make_point"]>;

/** What the library takes last with every constraint: the number it reports it by, that it drives, and its scale. */
export type ConstraintOptions = readonly [tag: number, driving: boolean, scale: number];

/** Makes the library's objects for equations; it copies what it is given, so they are freed after writing. */
export class EquationWriter {
  readonly gcs: GcsSystem;
  readonly param: (unknown: Unknown) => number;
  readonly #handles: Handle[] = [];

  constructor(gcs: GcsSystem, param: (unknown: Unknown) => number) {
    this.gcs = gcs;
    this.param = param;
  }

  point({ x, y }: SolverPoint): Handle {
    return this.#keep(this.gcs.make_point(this.param(x), this.param(y)));
  }

  line({ a, b }: SolverLine): Handle {
    return this.#keep(this.gcs.make_line(this.param(a.x), this.param(a.y), this.param(b.x), this.param(b.y)));
  }

  ellipse({ center, focus, minor }: SolverEllipse): Handle {
    const { param } = this;
    return this.#keep(
      this.gcs.make_ellipse(param(center.x), param(center.y), param(focus.x), param(focus.y), param(minor)),
    );
  }

  /** An unknown that only one equation needs. */
  readonly ownParam = (value: number): number => this.gcs.push_p_param(value, false);

  free(): void {
    for (const handle of this.#handles.splice(0)) handle.delete();
  }

  #keep(handle: Handle): Handle {
    this.#handles.push(handle);
    return handle;
  }
}
