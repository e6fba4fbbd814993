/*
 * Compiles and links shader pairs, and wraps each linked program with a record of its uniforms. A
 * setter compares the new value with that record and calls WebGL only when they differ. Setters
 * act on the program in use, so use() must come before them.
 */
import type { Matrix4 } from "#foundation/basics/math/matrix4.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { Rgba } from "../frame.ts";

export interface ShaderSource {
  readonly vertex: string;
  readonly fragment: string;
}

interface Uniform {
  /**
   * Null when the program has no active uniform of that name; WebGL silently ignores values sent
   * to a null location.
   */
  readonly location: WebGLUniformLocation | null;
  /** What it holds, as far as it was set. */
  x: number;
  y: number;
  z: number;
  w: number;
  /**
   * Kept by reference, not copied.
   */
  matrix: Matrix4 | null;
}

/**
 * A linked program and its uniforms. They keep their values from draw to draw, so only those that change reach the
 * graphics card; setting one that the program doesn't use does nothing.
 */
export class ShaderProgram {
  readonly #gl: WebGL2RenderingContext;
  readonly #program: WebGLProgram;
  readonly #uniforms = new Map<string, Uniform>();

  constructor(gl: WebGL2RenderingContext, program: WebGLProgram) {
    this.#gl = gl;
    this.#program = program;
  }

  /**
   * If another program were in use, a setter's value would be recorded here without reaching this
   * program, and setting the same value later would be skipped.
   */
  use(): void {
    this.#gl.useProgram(this.#program);
  }

  flag(name: string, value: boolean): void {
    this.integer(name, value ? 1 : 0);
  }

  integer(name: string, value: number): void {
    const uniform = this.#changed(name, value);
    if (uniform) this.#gl.uniform1i(uniform.location, value);
  }

  /** From 0 to 2³² − 1. */
  id(name: string, value: number): void {
    const uniform = this.#changed(name, value);
    if (uniform) this.#gl.uniform1ui(uniform.location, value);
  }

  number(name: string, value: number): void {
    const uniform = this.#changed(name, value);
    if (uniform) this.#gl.uniform1f(uniform.location, value);
  }

  pair(name: string, x: number, y: number): void {
    const uniform = this.#changed(name, x, y);
    if (uniform) this.#gl.uniform2f(uniform.location, x, y);
  }

  triple(name: string, value: Vec3): void {
    const uniform = this.#changed(name, value[0], value[1], value[2]);
    if (uniform) this.#gl.uniform3f(uniform.location, value[0], value[1], value[2]);
  }

  colour(name: string, value: Rgba): void {
    const uniform = this.#changed(name, value[0], value[1], value[2], value[3]);
    if (uniform) this.#gl.uniform4f(uniform.location, value[0], value[1], value[2], value[3]);
  }

  matrix(name: string, value: Matrix4): void {
    const uniform = this.#uniform(name);
    // Compares objects, not numbers: a matrix changed in place and passed again isn't sent, so a
    // changed matrix must be a new object.
    if (uniform.matrix === value) return;
    uniform.matrix = value;
    this.#gl.uniformMatrix4fv(uniform.location, false, value);
  }

  dispose(): void {
    this.#gl.deleteProgram(this.#program);
  }

  /** Null when the uniform holds the value already. */
  #changed(name: string, x: number, y = 0, z = 0, w = 0): Uniform | null {
    // Components left out count as 0, so pair(name, 3, 4) is compared and stored as 3, 4, 0, 0.
    const uniform = this.#uniform(name);
    // For a new uniform, number(name, 0) returns null here and sends nothing; 0.5 is then stored
    // and sent, and a second 0.5 is skipped. NaN never equals itself, so it is sent each time.
    if (uniform.x === x && uniform.y === y && uniform.z === z && uniform.w === w) return null;
    uniform.x = x;
    uniform.y = y;
    uniform.z = z;
    uniform.w = w;
    return uniform;
  }

  #uniform(name: string): Uniform {
    let uniform = this.#uniforms.get(name);
    if (!uniform) {
      // All uniforms start as zeros.
      uniform = { location: this.#gl.getUniformLocation(this.#program, name), x: 0, y: 0, z: 0, w: 0, matrix: null };
      // A null location is stored too, so each name is looked up in the program only once.
      this.#uniforms.set(name, uniform);
    }
    return uniform;
  }
}

/**
 * Starts to compile and link. The result is asked for separately, because asking waits: start all programs first, and
 * the driver works on them together.
 */
export function startProgram(gl: WebGL2RenderingContext, source: ShaderSource): () => ShaderProgram {
  const program = gl.createProgram();
  const shaders = [
    startShader(gl, gl.VERTEX_SHADER, source.vertex),
    startShader(gl, gl.FRAGMENT_SHADER, source.fragment),
  ];
  for (const shader of shaders) gl.attachShader(program, shader);
  gl.linkProgram(program);
  return () => {
    if (gl.getProgramParameter(program, gl.LINK_STATUS) !== true) throw new Error(linkProblem(gl, program, shaders));
    // The linked program no longer needs its shaders; as they are still attached, WebGL frees them
    // only when the program is deleted.
    for (const shader of shaders) gl.deleteShader(shader);
    return new ShaderProgram(gl, program);
  };
}

function startShader(gl: WebGL2RenderingContext, type: GLenum, text: string): WebGLShader {
  const shader = gl.createShader(type);
  // createShader returns null when the context is lost.
  if (!shader) throw new Error("The graphics context is not available.");
  gl.shaderSource(shader, text);
  gl.compileShader(shader);
  return shader;
}

function linkProblem(gl: WebGL2RenderingContext, program: WebGLProgram, shaders: readonly WebGLShader[]): string {
  // The compile status is read only after a failed link, since asking for it earlier would also
  // wait. A shader that didn't compile makes the link fail, so its log comes first.
  const compileLog = shaders
    .filter((shader) => gl.getShaderParameter(shader, gl.COMPILE_STATUS) !== true)
    .map((shader) => gl.getShaderInfoLog(shader) ?? "")
    .join("\n");
  // If only the fragment shader fails, with the log "bad token", the message is "Shader compile
  // error: bad token"; if both compiled, the program's own log is used.
  const stage = compileLog === "" ? "Program link" : "Shader compile";
  return `${stage} error: ${compileLog || gl.getProgramInfoLog(program) || "unknown"}`;
}
