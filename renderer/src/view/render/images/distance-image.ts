/*
 * Renders the lit surfaces into a temporary framebuffer whose colours hold an encoded distance,
 * reads the pixels back and decodes them into numbers. The shader program is started by the first
 * read and kept until dispose, while the framebuffer and its two buffers live for one read only.
 * Alpha tells surface from emptiness, so it has to be cleared to zero before drawing.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { RenderFrame } from "../frame.ts";
import { OPAQUE } from "../graphics/draw-state.ts";
import type { Graphics } from "../graphics/graphics.ts";
import { readPixels } from "../graphics/read-pixels.ts";
import { bindTarget } from "../graphics/render-target.ts";
import { startProgram, type ShaderProgram } from "../graphics/shader-program.ts";
import { setClipUniforms } from "../shaders/clip-plane.ts";
import { DISTANCE } from "../shaders/distance.ts";

import type { ImageSize } from "./offscreen-image.ts";

/**
 * Surfaces at or below this alpha are skipped, so that an invisible one doesn't hide what lies
 * behind it.
 */
const LEAST_ALPHA = 0.01;

/** Pictures of how far the surfaces lie in front of the eye. */
export class DistanceImages {
  readonly #graphics: Graphics;
  #program: ShaderProgram | null = null;

  constructor(graphics: Graphics) {
    this.#graphics = graphics;
  }

  /**
   * In millimetres along the unit vector `forward`: a number for each pixel, the top row first, and infinity where
   * there is no surface. Beyond `scale` nothing is told apart.
   */
  read(frame: RenderFrame, { width, height }: ImageSize, forward: Vec3, scale: number): Float32Array {
    const { gl, states, vertices } = this.#graphics;
    this.#program ??= startProgram(gl, DISTANCE)();
    const program = this.#program;
    const framebuffer = gl.createFramebuffer();
    const buffers: WebGLRenderbuffer[] = [];
    // Works on whichever framebuffer is bound, so bindTarget has to run first.
    const attach = (point: GLenum, format: GLenum): void => {
      const buffer = gl.createRenderbuffer();
      buffers.push(buffer);
      gl.bindRenderbuffer(gl.RENDERBUFFER, buffer);
      gl.renderbufferStorage(gl.RENDERBUFFER, format, width, height);
      gl.framebufferRenderbuffer(gl.FRAMEBUFFER, point, gl.RENDERBUFFER, buffer);
    };
    try {
      bindTarget(gl, { framebuffer, width, height });
      attach(gl.COLOR_ATTACHMENT0, gl.RGBA8);
      attach(gl.DEPTH_ATTACHMENT, gl.DEPTH_COMPONENT24);
      // A clear obeys the write masks, so the state is set before it.
      states.use(OPAQUE);
      // Alpha 0 stays where nothing is drawn, and decodeDistances turns it into infinity.
      gl.clearColor(0, 0, 0, 0);
      gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT);
      program.use();
      program.matrix("uViewProj", frame.viewProj);
      setClipUniforms(program, frame.clip);
      program.triple("uEye", frame.cameraPosition);
      program.triple("uForward", forward);
      program.number("uScale", scale);
      // Only alpha decides here: a translucent surface is measured like a solid one, even when its
      // batch asks not to write depth.
      for (const batch of frame.lit) if (batch.alpha > LEAST_ALPHA) vertices.drawShape(batch);
      return decodeDistances(readPixels(gl, 0, 0, width, height), width, height, scale);
    } finally {
      // Runs after a failure too, so neither the binding nor the buffers outlast the call.
      gl.bindFramebuffer(gl.FRAMEBUFFER, null);
      gl.deleteFramebuffer(framebuffer);
      for (const buffer of buffers) gl.deleteRenderbuffer(buffer);
    }
  }

  dispose(): void {
    this.#program?.dispose();
  }
}

/** Three digits of base 255, in rows from the bottom up. */
function decodeDistances(codes: Uint32Array, width: number, height: number, scale: number): Float32Array {
  const distances = new Float32Array(width * height);
  for (let row = 0; row < height; row += 1) {
    // Turns the rows over: with a height of 20, row 0 of the result comes from row 19 of the
    // pixels.
    const source = (height - 1 - row) * width;
    for (let column = 0; column < width; column += 1) {
      const code = codes[source + column] ?? 0;
      // The lowest byte is the coarsest digit, and the divisors are 255, 255² and 255³. With a
      // scale of 200 the digits 51, 0, 0 give 0.2 and so 40; one step of the last digit is about
      // 0.00001.
      const part = (code & 255) / 255 + ((code >>> 8) & 255) / 65025 + ((code >>> 16) & 255) / 16581375;
      distances[row * width + column] = code >>> 24 === 0 ? Infinity : part * scale;
    }
  }
  return distances;
}
