/*
 * Finds the pairs of flat faces on which bodies of two groups touch. A cheap test of the bounding
 * boxes comes first, so that faces are compared only for bodies that are near each other.
 */
import { vecDot, vecSub } from "#foundation/basics/math/vec3.ts";

import { PARALLEL_COSINE } from "../crests/cylinder-crest.ts";
import type { ResultBody, ResultFace } from "../evaluation/result-body.ts";

/** Faces this close touch. */
export const CONTACT = 0.01;

export interface BodyFace {
  readonly body: ResultBody;
  readonly face: ResultFace;
}

export interface FlatContact {
  readonly a: BodyFace;
  readonly b: BodyFace;
}

/**
 * Boxes meet only if they overlap on all three axes; a gap up to CONTACT still counts.
 */
const boxesTouch = (a: ResultBody, b: ResultBody): boolean =>
  ([0, 1, 2] as const).every((axis) => a.min[axis] <= b.max[axis] + CONTACT && b.min[axis] <= a.max[axis] + CONTACT);

/**
 * The normals must point against each other, and the centroids may differ along the normal by no
 * more than CONTACT. Their sideways distance is not looked at.
 */
const lieOnEachOther = (a: ResultFace, b: ResultFace): boolean =>
  a.normal !== null &&
  b.normal !== null &&
  vecDot(a.normal, b.normal) <= -PARALLEL_COSINE &&
  Math.abs(vecDot(vecSub(b.centroid, a.centroid), a.normal)) <= CONTACT;

/** Flat faces that look at each other in one plane, of bodies that meet. They may lie beside each other there. */
export function* flatContacts(first: readonly ResultBody[], second: readonly ResultBody[]): Generator<FlatContact> {
  for (const bodyA of first) {
    for (const bodyB of second.filter((body) => boxesTouch(bodyA, body))) {
      const flatsOfB = bodyB.faces.filter(({ normal }) => normal);
      for (const a of bodyA.faces.filter(({ normal }) => normal)) {
        for (const b of flatsOfB) {
          if (lieOnEachOther(a, b)) yield { a: { body: bodyA, face: a }, b: { body: bodyB, face: b } };
        }
      }
    }
  }
}
