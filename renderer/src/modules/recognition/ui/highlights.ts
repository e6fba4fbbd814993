/*
 * Paints recognised features over the faces of their body in the viewport. The session's plan
 * gives lists of face indices, which become tints with an opacity, then a map from face keys to
 * colours, and finally one batch of triangles for the visible body. The overlay holds no state of
 * its own beyond the last batches; it follows the recognition slice of the document store.
 */
import { sumOf } from "#foundation/basics/math/sum-of.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import { pointOf } from "#foundation/geometry/triangles/indexed-mesh.ts";
import { faceCorners } from "#foundation/model/evaluation/face-corners.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { OverlayBatches, ViewportOverlay } from "#view/extensions/viewport-overlays.ts";
import type { FlatBatch } from "#view/render/frame.ts";

import { faceKeysOf, type RecognitionResult } from "../finders/recognized-feature.ts";
import { recognitionSlice } from "../recognition-slice.ts";
import { UNRECOGNIZED } from "../session.ts";

import { RECOGNITION_FACE_COLOURS, UNRECOGNIZED_COLOUR } from "./face-colours.ts";

const NOTHING: OverlayBatches = { surface: [], last: [] };
const FOCUS_COLOUR: Vec3 = [0.35, 0.55, 0.95];

interface Tint {
  readonly faces: readonly number[];
  readonly rgba: readonly number[];
}

function tintsOf(
  { features, unrecognized }: RecognitionResult,
  focus: string | null,
  excluded: readonly string[],
): Tint[] {
  // A pattern has no faces of its own.
  const members = features.find(({ id }) => id === focus)?.members ?? [];
  // Without a focus everything shows at its resting opacity. With one, the focused feature and its
  // members rise to 0.9 and the rest fall to 0.2, so focusing a pattern lights up the features it
  // repeats.
  const alphaOf = (id: string, atRest: number): number =>
    focus === null ? atRest : focus === id || members.includes(id) ? 0.9 : 0.2;
  return [
    ...features.flatMap(({ id, kind, faces }): Tint[] => {
      const colour = RECOGNITION_FACE_COLOURS[kind];
      // A feature that is switched off stays at 0.15 even when it has the focus.
      if (colour) return [{ faces, rgba: [...colour, excluded.includes(id) ? 0.15 : alphaOf(id, 0.55)] }];
      // Kinds without a colour of their own, such as the base, are painted while they have the
      // focus and are otherwise left bare.
      return id === focus ? [{ faces, rgba: [...FOCUS_COLOUR, 0.45] }] : [];
    }),
    { faces: unrecognized, rgba: [...UNRECOGNIZED_COLOUR, alphaOf(UNRECOGNIZED, 0.6)] },
  ];
}

/** One batch for all faces: a part may have thousands of features. */
function tintedFaces({ faces, mesh }: ResultBody, colours: ReadonlyMap<string, readonly number[]>): FlatBatch[] {
  const tinted = faces.flatMap((face) => {
    // The plan may know a face by a key that is now one of its aliases, so the first key with a
    // colour wins.
    const rgba = [face.key, ...face.aliases].map((key) => colours.get(key)).find(Boolean);
    return rgba ? [{ face, rgba }] : [];
  });
  // Corners are not shared between triangles. Two faces with 10 and 2 triangles need 36 corners,
  // thus 108 position and 144 colour numbers; the loop below must fill exactly that many.
  const count = 3 * sumOf(tinted, ({ face }) => face.triangleCount);
  const [positions, colors] = [new Float32Array(3 * count), new Float32Array(4 * count)];
  let at = 0;
  for (const { face, rgba } of tinted) {
    for (const vertex of faceCorners({ mesh }, face)) {
      positions.set(pointOf(mesh, vertex), 3 * at);
      colors.set(rgba, 4 * at);
      at += 1;
    }
  }
  return count === 0 ? [] : [{ positions, colors, mode: "triangles", depthTest: true }];
}

/**
 * Everything that the colours depend on is passed as an argument, because a remembered result
 * can't notice a change in anything else.
 */
const batchesOf = rememberLast(
  (body: ResultBody, result: RecognitionResult, focus: string | null, excluded: readonly string[]): OverlayBatches => {
    // If a face is listed twice, the later entry replaces the earlier one in the map, so the order
    // of the tints matters.
    const colours = tintsOf(result, focus, excluded).flatMap(({ faces, rgba }) =>
      faceKeysOf(result, faces).map((key) => [key, rgba] as const),
    );
    return { surface: tintedFaces(body, new Map(colours)), last: [] };
  },
);

/** Colours the faces of the body by what they were recognised as. */
export const recognitionHighlights: ViewportOverlay = {
  id: "recognition.highlight",
  order: 155,
  userViewOnly: true,
  batches({ bodies, hiddenBodyIds, isolatedBodyIds }) {
    const { recognition: session } = recognitionSlice.of(documentStore.getState());
    // The plan is tested, not the phase: while a new job runs, the colours of the job before stay
    // visible.
    if (!session?.plan || hiddenBodyIds.includes(session.bodyId)) return NOTHING;
    if (isolatedBodyIds && !isolatedBodyIds.includes(session.bodyId)) return NOTHING;
    const body = bodies.find(({ id }) => id === session.bodyId);
    return body ? batchesOf(body, session.plan.recognition, session.focus, session.excluded) : NOTHING;
  },
  subscribe: (onChange) =>
    documentStore.subscribe((state, former) => {
      // Compares by identity, so a session has to be replaced, not changed in place, for the view
      // to follow.
      if (recognitionSlice.of(state).recognition !== recognitionSlice.of(former).recognition) onChange();
    }),
};
