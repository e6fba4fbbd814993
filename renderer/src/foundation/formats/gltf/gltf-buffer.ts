/*
 * Gathers vertex, index and animation data, and describes it as glTF wants it while it grows. The
 * typed methods choose the element type, target and bounds, and all go through add, which records
 * the list with its running byte offset. The lists are kept by reference and are not joined here,
 * so the file must take them in the order of parts.
 */
import { coordinateRange } from "#foundation/geometry/triangles/coordinate-range.ts";

const SIZES = { SCALAR: 1, VEC3: 3, VEC4: 4 };
const [FLOAT, UNSIGNED_INT] = [5126, 5125];
const [ARRAY_BUFFER, ELEMENT_ARRAY_BUFFER] = [34_962, 34_963];

/** Collects the numbers of a file. Each list gets a view and an accessor of its own, and is answered by their index. */
export class GltfBuffer {
  readonly parts: (Float32Array | Uint32Array)[] = [];
  readonly accessors: object[] = [];
  readonly bufferViews: object[] = [];
  byteLength = 0;

  positions(values: Float32Array): number {
    // The format demands bounds for positions, one low and one high for each axis.
    const ranges = [0, 1, 2].map((axis) => coordinateRange(values, axis));
    const bounds = { min: ranges.map(([low]) => low), max: ranges.map(([, high]) => high) };
    return this.add(values, "VEC3", ARRAY_BUFFER, bounds);
  }

  normals(values: Float32Array): number {
    return this.add(values, "VEC3", ARRAY_BUFFER);
  }

  indices(values: Uint32Array): number {
    return this.add(values, "SCALAR", ELEMENT_ARRAY_BUFFER);
  }

  times(values: Float32Array): number {
    // First and last serve as bounds, so the times must ascend and not be empty.
    return this.add(values, "SCALAR", undefined, { min: [values[0]], max: [values.at(-1)] });
  }

  add(values: Float32Array | Uint32Array, type: keyof typeof SIZES, target?: number, bounds?: object): number {
    // The three arrays grow together, so one index serves for the part, its view and its accessor.
    const bufferView = this.parts.push(values) - 1;
    const componentType = values instanceof Float32Array ? FLOAT : UNSIGNED_INT;
    // An undefined target vanishes when the document becomes JSON, as animation data needs it.
    this.bufferViews.push({ buffer: 0, byteOffset: this.byteLength, byteLength: values.byteLength, target });
    this.accessors.push({ bufferView, componentType, count: values.length / SIZES[type], type, ...bounds });
    this.byteLength += values.byteLength;
    return bufferView;
  }
}
