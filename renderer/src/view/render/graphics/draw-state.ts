export interface DrawState {
  /** "behind" draws only what lies behind a surface. */
  readonly depth: "off" | "test" | "behind";
  readonly writeDepth: boolean;
  readonly blend: boolean;
  /** Moves triangles a little away from the eye, or towards it. */
  readonly shift: "none" | "away" | "towards";
}

/** Draws over everything, whatever its distance. */
export const OVER_EVERYTHING: DrawState = { depth: "off", writeDepth: false, blend: true, shift: "none" };
/** Hidden by what is nearer, and hides nothing itself. */
export const ON_SURFACES: DrawState = { depth: "test", writeDepth: false, blend: true, shift: "none" };
/** Works out one picture from another. */
export const REPLACE: DrawState = { depth: "off", writeDepth: false, blend: false, shift: "none" };
export const OPAQUE: DrawState = { depth: "test", writeDepth: true, blend: false, shift: "none" };

/** Every draw says how it treats depth and colour; only what differs from the draw before reaches the graphics card. */
export class DrawStates {
  readonly #gl: WebGL2RenderingContext;
  #current: DrawState = OPAQUE;

  constructor(gl: WebGL2RenderingContext) {
    this.#gl = gl;
    gl.disable(gl.CULL_FACE);
    gl.disable(gl.STENCIL_TEST);
    gl.disable(gl.SCISSOR_TEST);
    gl.stencilMask(0xff);
    gl.colorMask(true, true, true, true);
    // Alpha gathers how much of a pixel is covered, so pictures without a background can be cut out.
    gl.blendFuncSeparate(gl.SRC_ALPHA, gl.ONE_MINUS_SRC_ALPHA, gl.ONE, gl.ONE_MINUS_SRC_ALPHA);
    this.#setDepth(OPAQUE.depth);
    this.#setShift(OPAQUE.shift);
    gl.depthMask(OPAQUE.writeDepth);
    gl.disable(gl.BLEND);
  }

  use(state: DrawState): void {
    const gl = this.#gl;
    const current = this.#current;
    if (state === current) return;
    if (state.depth !== current.depth) this.#setDepth(state.depth);
    if (state.writeDepth !== current.writeDepth) gl.depthMask(state.writeDepth);
    if (state.blend && !current.blend) gl.enable(gl.BLEND);
    if (!state.blend && current.blend) gl.disable(gl.BLEND);
    if (state.shift !== current.shift) this.#setShift(state.shift);
    this.#current = state;
  }

  #setDepth(depth: DrawState["depth"]): void {
    const gl = this.#gl;
    if (depth === "off") {
      gl.disable(gl.DEPTH_TEST);
      return;
    }
    gl.enable(gl.DEPTH_TEST);
    gl.depthFunc(depth === "behind" ? gl.GREATER : gl.LEQUAL);
  }

  #setShift(shift: DrawState["shift"]): void {
    const gl = this.#gl;
    if (shift === "none") {
      gl.disable(gl.POLYGON_OFFSET_FILL);
      return;
    }
    gl.enable(gl.POLYGON_OFFSET_FILL);
    if (shift === "away") gl.polygonOffset(1, 1);
    else gl.polygonOffset(-1, -4);
  }
}
