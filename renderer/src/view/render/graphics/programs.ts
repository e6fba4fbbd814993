/*
 * Builds the whole set of shader programs in two rounds. The first round starts every compile and
 * link, and the second collects the results, so no wait for one program delays the start of
 * another. A program that fails to link makes the build throw, and no set is returned.
 */
import { CONTACT, CONTACT_BLUR, CONTACT_SHADOW } from "../shaders/contact-shadow.ts";
import { FLAT } from "../shaders/flat.ts";
import { IMAGE } from "../shaders/image.ts";
import { LIT } from "../shaders/lit.ts";
import { NEAREST_DEPTH } from "../shaders/nearest-depth.ts";
import { PICK_LINE } from "../shaders/pick-line.ts";
import { PICK_MESH } from "../shaders/pick-mesh.ts";
import { PICK_PLAIN } from "../shaders/pick-plain.ts";
import { SOLID } from "../shaders/solid.ts";
import { LINE, SILHOUETTE } from "../shaders/wide-line.ts";

import { startProgram, type ShaderProgram, type ShaderSource } from "./shader-program.ts";

/**
 * A new program needs a property here, a start in the first round and a call in the second.
 * Graphics disposes every value of this object, so each property must be a program.
 */
export interface Programs {
  readonly lit: ShaderProgram;
  readonly flat: ShaderProgram;
  readonly solid: ShaderProgram;
  readonly line: ShaderProgram;
  readonly silhouette: ShaderProgram;
  readonly image: ShaderProgram;
  readonly contact: ShaderProgram;
  readonly contactBlur: ShaderProgram;
  readonly contactShadow: ShaderProgram;
  readonly pickLine: ShaderProgram;
  readonly pickMesh: ShaderProgram;
  readonly pickPlain: ShaderProgram;
  readonly nearestDepth: ShaderProgram;
}

export function buildPrograms(gl: WebGL2RenderingContext): Programs {
  // Calling start only begins the work; the function it returns checks the link and wraps the
  // program.
  const start = (source: ShaderSource): (() => ShaderProgram) => startProgram(gl, source);
  const lit = start(LIT);
  const flat = start(FLAT);
  const solid = start(SOLID);
  const line = start(LINE);
  const silhouette = start(SILHOUETTE);
  const image = start(IMAGE);
  const contact = start(CONTACT);
  const contactBlur = start(CONTACT_BLUR);
  const contactShadow = start(CONTACT_SHADOW);
  const pickLine = start(PICK_LINE);
  const pickMesh = start(PICK_MESH);
  const pickPlain = start(PICK_PLAIN);
  const nearestDepth = start(NEAREST_DEPTH);
  // Properties are evaluated from top to bottom, so if both lit and flat fail, the error names
  // only the problem of lit.
  return {
    lit: lit(),
    flat: flat(),
    solid: solid(),
    line: line(),
    silhouette: silhouette(),
    image: image(),
    contact: contact(),
    contactBlur: contactBlur(),
    contactShadow: contactShadow(),
    pickLine: pickLine(),
    pickMesh: pickMesh(),
    pickPlain: pickPlain(),
    nearestDepth: nearestDepth(),
  };
}
