/*
 * Turns the indexed faces of one body into a list of named features. The finders run in a fixed
 * order, and the set of claimed faces grows from one to the next, so moving a finder changes what
 * the later ones get to see. The base shape comes after holes, prisms and threads; patterns and
 * mirrors come last because they are derived from features that already have ids. Whatever no
 * shape claims is reported as unrecognized.
 */
import type { BrepBodyIndex } from "#kernel/protocol/brep-index.ts";

import { findBaseExtrude } from "./finders/base-extrude.ts";
import { findBaseRevolve } from "./finders/base-revolve.ts";
import { groupBlends } from "./finders/blend-features.ts";
import { findFaceBlends } from "./finders/face-blends.ts";
import { findHoles } from "./finders/holes.ts";
import { findMirrorSymmetry } from "./finders/mirror-symmetry.ts";
import { findPatterns } from "./finders/patterns.ts";
import { findPrisms } from "./finders/prisms.ts";
import {
  featuresWith,
  type Found,
  type RecognitionResult,
  type RecognizedFeature,
} from "./finders/recognized-feature.ts";
import { findThreads } from "./finders/threads.ts";
import { axisIndex } from "./geometry/axes.ts";
import { freeFaces, indicesOf, recognitionIndex, type RecognitionIndex } from "./geometry/recognition-index.ts";

const MOST_FACES = 6000;

const facesOf = (found: readonly Pick<Found, "faces">[]): Set<number> => new Set(found.flatMap(({ faces }) => faces));

/**
 * The end of a shaft looks like a boss on its next step, but belongs to the section. Where no rebuild can come of that,
 * bosses at least get edit handles.
 */
function isTurned(index: RecognitionIndex, holes: readonly Found[]): boolean {
  // An empty claimed set makes the revolve answer for the whole body, holes included. It doesn't
  // count as turned if some hole can't be rebuilt, or if its axis has no axis index and it has a
  // groove.
  const whole = findBaseRevolve(index, new Set());
  const isAskew = whole?.base.data.kind === "revolve" && axisIndex(whole.base.data.dir) === undefined;
  return (
    whole !== null &&
    holes.every(({ rebuild }) => rebuild) &&
    !(isAskew && whole.extras.some(({ kind }) => kind === "groove"))
  );
}

/** Runs the finders in turn; each sees only the faces that those before it left. */
export function recognizeFeatures(
  body: BrepBodyIndex,
  { bodyName, createdBy, indexMs }: { readonly bodyName: string; readonly createdBy: string; readonly indexMs: number },
): RecognitionResult {
  const start = performance.now();
  const faceCount = body.faces.length;
  if (faceCount > MOST_FACES)
    throw new Error(`This body has ${faceCount} faces; recognition handles up to ${MOST_FACES}.`);
  const index = recognitionIndex(body);
  const holes = findHoles(index, new Set());
  const prisms = isTurned(index, holes) ? [] : findPrisms(index, facesOf(holes));
  const threads = findThreads(index, facesOf([...holes, ...prisms]));
  const claimed = facesOf([...holes, ...prisms, ...threads]);
  const blends = findFaceBlends(index, claimed);
  // An extrude is preferred, and a revolve is tried when there is none. Blend faces are handed to
  // the extrude apart from the claimed ones, so they are still open to the base.
  const found = findBaseExtrude(index, claimed, facesOf(blends)) ?? findBaseRevolve(index, claimed);
  const inBase = new Set(found?.faces);
  // A blend with even one face in the base is dropped here, or that face would belong to two
  // features.
  const edgeBlends = groupBlends(
    blends.filter(({ faces }) => !faces.some((face) => inBase.has(face))),
    "edge",
    index.looseTol,
  );

  const counts = new Map<string, number>();
  const named = (feature: Found): RecognizedFeature => {
    // Numbers run per kind from 1, in list order: two holes and a fillet become hole-1, hole-2 and
    // fillet-1.
    const count = (counts.get(feature.kind) ?? 0) + 1;
    counts.set(feature.kind, count);
    return { id: `${feature.kind}-${count}`, ...feature };
  };
  // The base has to stay first, because baseId below is read from the first shape.
  const shapes = [...(found ? [found.base, ...found.extras] : []), ...prisms, ...edgeBlends, ...holes, ...threads].map(
    named,
  );
  const patterns = findPatterns(index, [...featuresWith(shapes, "hole"), ...featuresWith(shapes, "prism")]);
  const mirrors = findMirrorSymmetry(
    index,
    featuresWith(shapes, "extrude").map(({ data }) => data.frame.normal),
  );
  // Patterns and mirrors are left out of this count. A single face left over makes baseId null.
  const unrecognized = indicesOf(freeFaces(index, facesOf(shapes)));
  return {
    bodyId: body.bodyId,
    bodyName,
    createdBy,
    faceCount,
    volume: body.volume,
    features: [...shapes, ...[...patterns, ...mirrors].map(named)],
    unrecognized,
    faceKeys: body.faces.map(({ key }) => key),
    baseId: found && unrecognized.length === 0 ? (shapes[0]?.id ?? null) : null,
    ms: { recognize: performance.now() - start, index: indexMs },
  };
}
