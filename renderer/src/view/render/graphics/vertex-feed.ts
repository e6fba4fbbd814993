import type { Matrix4 } from "#foundation/basics/math/matrix4.ts";

import type { Buffers } from "./buffers.ts";

/** Where the vertex shaders find their inputs. */
export const INPUT = { position: 0, normal: 1, color: 1, uv: 1, curvature: 2, local: 2, model: 4 } as const;

const MODEL_COLUMNS = [0, 1, 2, 3] as const;
const INPUT_COUNT = INPUT.model + MODEL_COLUMNS.length;
const FLOATS_PER_MATRIX = 16;
export const IDENTITY: Matrix4 = new Float32Array([1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1]);

interface Placement {
  readonly model?: Matrix4 | undefined;
  readonly instances?: Float32Array | undefined;
}

interface Shape extends Placement {
  readonly positions: Float32Array;
  /** Without them the vertices are taken three by three. */
  readonly indices?: Uint32Array | undefined;
}

/** Hands arrays to the vertex shaders and draws them: name the inputs of a draw, place it, then draw. */
export class VertexFeed {
  readonly #gl: WebGL2RenderingContext;
  readonly #buffers: Buffers;
  /** Bits of the inputs that read arrays now, and of those that the next draw wants to. */
  #reading = 0;
  #wanted = 0;
  #model: Matrix4 | null = null;
  #copies = 1;
  drawCalls = 0;

  constructor(gl: WebGL2RenderingContext, buffers: Buffers) {
    this.#gl = gl;
    this.#buffers = buffers;
    for (let input = 0; input < INPUT_COUNT; input += 1) {
      gl.disableVertexAttribArray(input);
      gl.vertexAttribDivisor(input, input < INPUT.model ? 0 : 1);
    }
  }

  input(location: number, size: number, array: Float32Array): void {
    this.#buffers.bindVertices(array, location);
    this.#read(location, size, 0, 0);
  }

  place({ model, instances }: Placement): void {
    if (!instances) {
      this.#setModel(model ?? IDENTITY);
      return;
    }
    this.#buffers.bindVertices(instances, INPUT.model);
    for (const column of MODEL_COLUMNS) this.#read(INPUT.model + column, 4, 64, 16 * column);
    this.#copies = Math.floor(instances.length / FLOATS_PER_MATRIX);
    this.#model = null;
  }

  /** Draws triangles of which nothing but their place counts. */
  drawShape(shape: Shape): void {
    this.input(INPUT.position, 3, shape.positions);
    this.place(shape);
    this.drawTriangles(shape);
  }

  drawTriangles({ positions, indices }: Shape): void {
    if (indices) this.drawMesh(indices);
    else this.drawVertices(positions.length / 3);
  }

  drawMesh(indices: Uint32Array, first = 0, count = indices.length): void {
    const gl = this.#gl;
    const copies = this.#prepare();
    if (copies <= 0) return;
    this.#buffers.bindIndices(indices);
    if (copies === 1) gl.drawElements(gl.TRIANGLES, count, gl.UNSIGNED_INT, 4 * first);
    else gl.drawElementsInstanced(gl.TRIANGLES, count, gl.UNSIGNED_INT, 4 * first, copies);
  }

  drawVertices(count: number, mode: "triangles" | "lines" = "triangles"): void {
    const gl = this.#gl;
    const copies = this.#prepare();
    if (copies <= 0 || count <= 0) return;
    const primitive = mode === "lines" ? gl.LINES : gl.TRIANGLES;
    if (copies === 1) gl.drawArrays(primitive, 0, count);
    else gl.drawArraysInstanced(primitive, 0, count, copies);
  }

  #read(location: number, size: number, stride: number, offset: number): void {
    const gl = this.#gl;
    const bit = 1 << location;
    this.#wanted |= bit;
    if ((this.#reading & bit) === 0) {
      gl.enableVertexAttribArray(location);
      this.#reading |= bit;
    }
    gl.vertexAttribPointer(location, size, gl.FLOAT, false, stride, offset);
  }

  /** An input that reads no array has one value for the whole draw. */
  #setModel(model: Matrix4): void {
    if (model === this.#model) return;
    for (const column of MODEL_COLUMNS) {
      const start = 4 * column;
      this.#gl.vertexAttrib4f(
        INPUT.model + column,
        model[start] ?? 0,
        model[start + 1] ?? 0,
        model[start + 2] ?? 0,
        model[start + 3] ?? 0,
      );
    }
    this.#model = model;
  }

  /** Answers how many copies to draw. */
  #prepare(): number {
    const unwanted = this.#reading & ~this.#wanted;
    for (let input = 0; unwanted >> input !== 0; input += 1) {
      if ((unwanted >> input) & 1) this.#gl.disableVertexAttribArray(input);
    }
    const copies = this.#copies;
    this.#reading = this.#wanted;
    this.#wanted = 0;
    this.#copies = 1;
    this.drawCalls += 1;
    return copies;
  }
}
