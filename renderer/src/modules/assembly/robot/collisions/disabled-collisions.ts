/*
 * Sorts the pairs of links into those a motion planner may skip and those it has to check. Joined
 * links need no measurement. The others are measured at rest, and the ones that are clear there
 * are measured again in pose after pose, so that the list only ever shrinks. What is left at the
 * end has never met in the poses tried, which is no proof for the poses between them. A pair that
 * meets only in a later pose is in neither list.
 */
import type { RobotLink, RobotModel } from "#foundation/formats/robots/robot-model.ts";
import type { DisabledPair } from "#foundation/formats/srdf/write-srdf.ts";
import { poseBodyTransforms, type AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { KernelClient } from "#kernel/client/kernel-client.ts";
import type { BodyPair, ClearanceRequest } from "#kernel/protocol/measuring.ts";

import { sampleCollisionPoses } from "./sample-poses.ts";

export interface CollisionContext {
  readonly scene: AssemblyScene;
  /** The steps that make the bodies. */
  readonly features: readonly FeatureRecord[];
  /**
   * Without a kernel only the adjacent pairs are found.
   */
  readonly kernel: Pick<KernelClient, "measureClearance"> | null;
}

export interface CollisionOptions {
  /** For all measurements together. */
  readonly budgetMs?: number | undefined;
  /** False measures only where the robot stands. */
  readonly collisionSampling?: boolean | undefined;
  readonly randomSamples?: number | undefined;
}

export interface CollisionSampling {
  readonly poses: number;
  readonly pairsChecked: number;
  /** False when time ran out. */
  readonly complete: boolean;
  readonly ms: number;
}

export interface DisabledCollisions {
  readonly pairs: readonly DisabledPair[];
  /** Null when nothing was measured. */
  readonly sampling: CollisionSampling | null;
}

interface Candidate {
  readonly link1: string;
  readonly link2: string;
  readonly bodies: readonly BodyPair[];
}

/**
 * Sorting makes the order of the two irrelevant, and JSON keeps names with spaces or commas apart.
 * It serves for link names and for body ids alike.
 */
const pairKey = (a: string, b: string): string => JSON.stringify([a, b].toSorted());

function candidatePairs(links: readonly RobotLink[], joined: ReadonlySet<string>): readonly Candidate[] {
  // Links without bodies, such as helper links, have nothing to collide with.
  const solid = links.filter(({ bodyIds }) => bodyIds.length > 0);
  return solid.flatMap((first, index) =>
    solid
      .slice(index + 1)
      .filter((second) => !joined.has(pairKey(first.name, second.name)))
      .map((second) => ({
        link1: first.name,
        link2: second.name,
        bodies: first.bodyIds.flatMap((a) => second.bodyIds.map((b) => ({ a, b }))),
      })),
  );
}

/** The pairs of links that planners need not check: joined ones, those that touch at rest, and those that never meet. */
export async function findDisabledCollisions(
  { links, joints }: RobotModel,
  { scene, features, kernel }: CollisionContext,
  { budgetMs = 20_000, collisionSampling = true, randomSamples = 8 }: CollisionOptions,
): Promise<DisabledCollisions> {
  const adjacent = joints.map(({ parent, child }) => ({ link1: parent, link2: child, reason: "Adjacent" }) as const);
  const candidates = candidatePairs(links, new Set(adjacent.map(({ link1, link2 }) => pairKey(link1, link2))));
  if (!kernel || candidates.length === 0) return { pairs: adjacent, sampling: null };

  const start = performance.now();
  const elapsed = (): number => performance.now() - start;
  let complete = true;
  /** Tells those that touch from those that are clear; what time didn't suffice for is neither. */
  const measure = async (wanted: readonly Candidate[], request: Omit<ClearanceRequest, "pairs">) => {
    const asked = {
      pairs: wanted.flatMap(({ bodies }) => bodies),
      overlap: false,
      meshBound: {},
      forFile: true,
      ...request,
    };
    const { pairs, skipped } = await kernel.measureClearance(features, asked);
    // Never set back to true: one skipped pair in any pose makes the whole result incomplete.
    if (skipped.length > 0) complete = false;
    const near = new Set(pairs.filter(({ relation }) => relation !== "clear").map(({ a, b }) => pairKey(a, b)));
    const missed = new Set(skipped.map(({ a, b }) => pairKey(a, b)));
    // One touching pair of bodies settles it for the links, even if time ran out for their other
    // bodies.
    const touching = wanted.filter(({ bodies }) => bodies.some(({ a, b }) => near.has(pairKey(a, b))));
    const met = new Set(touching);
    // Clear takes more: all pairs of bodies must have been measured. With 2 bodies on one link and
    // 3 on the other, a single skipped one of the 6 rules it out.
    const clear = wanted.filter((pair) => !met.has(pair) && !pair.bodies.some(({ a, b }) => missed.has(pairKey(a, b))));
    return { touching, clear };
  };

  // The rest pose is measured even without sampling, since the Default pairs come from it.
  const atRest = await measure(candidates, { budgetMs });
  let clear: readonly Candidate[] = collisionSampling ? atRest.clear : [];
  let poses = 1;
  // The first sampled pose is the one at rest, which has just been measured.
  for (const pose of collisionSampling ? sampleCollisionPoses(scene.assembly, randomSamples).slice(1) : []) {
    if (clear.length === 0) break;
    const left = budgetMs - elapsed();
    if (left <= 0) {
      complete = false;
      // Pairs that were not tried in all poses can't be called Never, so the whole list is given
      // up. The Default pairs stay, as they depend on the rest pose alone.
      clear = [];
      break;
    }
    // Each pose gets only the time that is left, so the budget holds for all of them together.
    const places = Object.fromEntries(poseBodyTransforms(scene, pose));
    // oxlint-disable-next-line no-await-in-loop -- what touches in one pose is not asked about in the next
    ({ clear } = await measure(clear, { poses: places, budgetMs: left }));
    poses += 1;
  }
  const pairsOf = (found: readonly Candidate[], reason: DisabledPair["reason"]): readonly DisabledPair[] =>
    found.map(({ link1, link2 }) => ({ link1, link2, reason }));
  return {
    pairs: [...adjacent, ...pairsOf(atRest.touching, "Default"), ...pairsOf(clear, "Never")],
    sampling: { poses, pairsChecked: candidates.length, complete, ms: elapsed() },
  };
}
