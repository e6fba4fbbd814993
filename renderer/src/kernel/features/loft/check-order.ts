/*
 * Checks every profile in two ways before a loft is built: its plane area against the outlines of
 * the others, then its place between its two neighbours in the order. The first finds profiles
 * that cut each other; the second finds a loft that doubles back, unless its sides nest. It
 * returns nothing and throws at the first failure.
 */
import { vecAcross, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import { piercing } from "#kernel/operations/solids/piercing.ts";

import { outlinePoints } from "../path/outline-path.ts";

import { wrapped, type Outline } from "./outline.ts";

/** Fails for profiles that no solid passes through in this order; the library would make one that overlaps itself. */
export function checkOrder(outlines: readonly Outline[], periodic: boolean): void {
  const sections = outlines.map(({ curve, center, normal }) => ({ outline: outlinePoints(curve), center, normal }));
  for (const [index, section] of sections.entries()) {
    const pierce = piercing(section);
    // For the first point, at(-1) gives the last one, so the closing segment of the outline is
    // tested too.
    const crossing = sections.findIndex(
      ({ outline }, other) =>
        other !== index && outline.some((point, at) => pierce(point, outline.at(at - 1) ?? point) !== null),
    );
    if (crossing >= 0) {
      const [first, second] = [Math.min(index, crossing) + 1, Math.max(index, crossing) + 1];
      throw new FeatureError(`Loft profiles ${first} and ${second} pass through each other`);
    }
    const [before, after] = [index - 1, index + 1].map((at) => sections[periodic ? wrapped(at, sections.length) : at]);
    // The end profiles of an open loft have one neighbour, so there is nothing to turn back.
    if (!before || !after) continue;
    const heightOf = (point: Vec3) => vecDot(vecSub(point, section.center), section.normal);
    // Heights of opposite sign mean that the loft goes on through this plane. With discs at 0, 20
    // and 10, both neighbours of the second lie on one side, 20 and 10 away, so the product is 200
    // and the test goes on.
    if (heightOf(before.center) * heightOf(after.center) <= 0) continue;
    // The loft may turn back as a crater does: with one of its sides all round inside the other.
    const leans = section.outline.map((point) => {
      const outwards = vecAcross(vecSub(point, section.center), section.normal);
      const reachOf = (points: readonly Vec3[]) => Math.max(...points.map((other) => vecDot(other, outwards)));
      const [first = 0, second = 0] = [before, after].map(
        ({ outline, center }) => (reachOf(outline) - reachOf(section.outline)) / Math.abs(heightOf(center)),
      );
      return Math.abs(first - second) < 1e-6 ? 0 : Math.sign(first - second);
    });
    const [near, far] =
      Math.abs(heightOf(before.center)) < Math.abs(heightOf(after.center)) ? [before, after] : [after, before];
    // The farther neighbour's side must lie outside the nearer one's all round. Equal discs lean
    // by 0 everywhere and fail, as do neighbours at equal heights.
    const isCrater =
      leans.every((lean) => lean === (near === after ? 1 : -1)) && heightOf(near.center) !== heightOf(far.center);
    if (!isCrater) {
      throw new FeatureError(
        `Loft: the sides turn back through themselves at profile ${index + 1}; check the order of the profiles`,
      );
    }
  }
}
