import { vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";

import { hexColour } from "../hex-colour.ts";

/** The one colour that stands for those of an object's vertices. */
export class MeanColour {
  #sum: Vec3 = [0, 0, 0];
  #count = 0;

  /** Red, green and blue from 0 to 1; what is no colour is passed over. */
  add(colour: Vec3 | undefined): void {
    if (!colour?.every((part) => Number.isFinite(part))) return;
    this.#sum = vecAdd(this.#sum, colour);
    this.#count++;
  }

  hex(): string | null {
    return this.#count === 0 ? null : hexColour(vecScale(this.#sum, 1 / this.#count));
  }
}
