import type { TopoDS_Shape } from "#kernel/library/oc.ts";

/** What was found out about two shapes, for as long as both live: most edits leave them as they are. */
export class PairMemory<Value extends object> {
  readonly #known = new WeakMap<TopoDS_Shape, WeakMap<TopoDS_Shape, Value>>();

  recall(a: TopoDS_Shape, b: TopoDS_Shape, compute: () => Value): Value {
    const known = this.#known.get(a)?.get(b);
    if (known) return known;
    const value = compute();
    const others = this.#known.get(a) ?? new WeakMap<TopoDS_Shape, Value>();
    this.#known.set(a, others.set(b, value));
    return value;
  }
}
