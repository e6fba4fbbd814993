import type { Oc } from "./oc.ts";

/** An object of the library as the binding makes it: under a name that changes with every build, it notes its address. */
type Handle = Readonly<Record<string, Readonly<Record<string, number>>>>;

const AXES = ["X", "Y", "Z"];
const PROBE = [1.25, 2.5, 3.75] as const;

/**
 * Points, vectors and directions begin with their coordinates. Nothing is asked for as often, and reading the library's
 * memory takes a fraction of a call.
 */
export function readCoordinates(library: Oc): void {
  let numbers = new Float64Array(library.wasmMemory.buffer);
  const coordinate = (address: number, axis: number): number => {
    // The memory moves when it grows.
    if (numbers.length === 0) numbers = new Float64Array(library.wasmMemory.buffer);
    return numbers[address / Float64Array.BYTES_PER_ELEMENT + axis] ?? NaN;
  };
  const startsWithProbe = (address: unknown): boolean =>
    typeof address === "number" && PROBE.every((value, axis) => coordinate(address, axis) === value);

  const point = new library.gp_Pnt(...PROBE);
  const [holder, note] =
    Object.entries(Object.getOwnPropertyDescriptors(point))
      .flatMap(([name, { value }]) =>
        Object.entries(value ?? {}).map(([key, address]) => [name, key, address] as const),
      )
      .find(([, , address]) => startsWithProbe(address)) ?? [];
  point.delete();
  if (holder === undefined || note === undefined) return;

  for (const { prototype } of [library.gp_Pnt, library.gp_Vec, library.gp_Dir]) {
    for (const [axis, name] of AXES.entries()) {
      const method: unknown = Reflect.get(prototype, name);
      if (typeof method !== "function") continue;
      Object.defineProperty(prototype, name, {
        value(this: Handle): unknown {
          const address = this[holder]?.[note];
          // The binding has words for an object that was deleted.
          return address === undefined ? method.call(this) : coordinate(address, axis);
        },
      });
    }
  }
}
