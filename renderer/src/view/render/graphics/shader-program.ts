import type { Matrix4 } from "#foundation/math/matrix4.ts";
import type { Vec3 } from "#foundation/math/vec3.ts";

import type { Rgba } from "../frame.ts";

export interface ShaderSource {
  readonly vertex: string;
  readonly fragment: string;
}

/** A linked program and the places of its uniforms; setting one that the program doesn't use does nothing. */
export class ShaderProgram {
  readonly #gl: WebGL2RenderingContext;
  readonly #program: WebGLProgram;
  readonly #locations = new Map<string, WebGLUniformLocation | null>();

  constructor(gl: WebGL2RenderingContext, program: WebGLProgram) {
    this.#gl = gl;
    this.#program = program;
  }

  use(): void {
    this.#gl.useProgram(this.#program);
  }

  flag(name: string, value: boolean): void {
    this.#gl.uniform1i(this.#location(name), value ? 1 : 0);
  }

  integer(name: string, value: number): void {
    this.#gl.uniform1i(this.#location(name), value);
  }

  /** From 0 to 2³² − 1. */
  id(name: string, value: number): void {
    this.#gl.uniform1ui(this.#location(name), value);
  }

  number(name: string, value: number): void {
    this.#gl.uniform1f(this.#location(name), value);
  }

  pair(name: string, x: number, y: number): void {
    this.#gl.uniform2f(this.#location(name), x, y);
  }

  triple(name: string, [x, y, z]: Vec3): void {
    this.#gl.uniform3f(this.#location(name), x, y, z);
  }

  colour(name: string, [red, green, blue, alpha]: Rgba): void {
    this.#gl.uniform4f(this.#location(name), red, green, blue, alpha);
  }

  matrix(name: string, value: Matrix4): void {
    this.#gl.uniformMatrix4fv(this.#location(name), false, value);
  }

  dispose(): void {
    this.#gl.deleteProgram(this.#program);
  }

  #location(name: string): WebGLUniformLocation | null {
    let location = this.#locations.get(name);
    if (location === undefined) {
      location = this.#gl.getUniformLocation(this.#program, name);
      this.#locations.set(name, location);
    }
    return location;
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
    for (const shader of shaders) gl.deleteShader(shader);
    return new ShaderProgram(gl, program);
  };
}

function startShader(gl: WebGL2RenderingContext, type: GLenum, text: string): WebGLShader {
  const shader = gl.createShader(type);
  if (!shader) throw new Error("The graphics context is not available.");
  gl.shaderSource(shader, text);
  gl.compileShader(shader);
  return shader;
}

function linkProblem(gl: WebGL2RenderingContext, program: WebGLProgram, shaders: readonly WebGLShader[]): string {
  const compileLog = shaders
    .filter((shader) => gl.getShaderParameter(shader, gl.COMPILE_STATUS) !== true)
    .map((shader) => gl.getShaderInfoLog(shader) ?? "")
    .join("\n");
  const stage = compileLog === "" ? "Program link" : "Shader compile";
  return `${stage} error: ${compileLog || gl.getProgramInfoLog(program) || "unknown"}`;
}
