/*
 * Turns the shown reference images and decals into draw batches for the viewport. Each call of
 * `batches` reads the document and canvas stores, places images on their planes and decals on
 * their bodies' meshes, and adds the bitmaps that are at hand. Laid decals are remembered between
 * calls, so that a moved body costs only a copy of positions and not another search through its
 * triangles. Bounds are given for images alone, by the same placement.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { boundsOfCoordinates } from "#foundation/model/evaluation/face-bounds.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { DecalFeature } from "#foundation/model/feature-kinds/canvas/decal.ts";
import type { ReferenceImageFeature } from "#foundation/model/feature-kinds/canvas/reference-image.ts";
import { readSceneColours } from "#interface/viewport/scene-colours.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { endingAll } from "#store/observable.ts";
import type { OverlayBatches, OverlayScene, ViewportOverlay } from "#view/extensions/viewport-overlays.ts";
import type { DrawBatch, ImageBatch, Rgb } from "#view/render/frame.ts";
import { shownPreview } from "#view/scene/document-scene.ts";

import { canvasStore } from "../canvas-store.ts";
import { imageStore, storedPicture } from "../pictures/image-store.ts";
import { decalMesh, decalPositions, type DecalMesh } from "../placement/decal-mesh.ts";
import { imageCorners, placedImageFrame } from "../placement/image-placement.ts";

import { pictureBitmap, subscribePictureBitmaps } from "./picture-bitmaps.ts";
import { shownDecals, shownImages } from "./shown-pictures.ts";

const OUTLINE_PX = 2;

/** Asked for every frame, and read from the page's style only when the theme or the accent is another. */
const coloursOf = rememberLast((_theme: string, _accent: string) => readSceneColours(document.documentElement));

/**
 * The class and the accent are mere keys: `coloursOf` ignores their values and reads the page's
 * style itself.
 */
const currentColours = (): ReturnType<typeof coloursOf> => {
  const { className, style } = document.documentElement;
  return coloursOf(className, style.getPropertyValue("--ov-accent-base"));
};

function outline(corners: readonly Vec3[], color: Rgb, alpha: number): DrawBatch {
  // The remainder leads from the last corner back to the first, so four corners give four sides,
  // 24 numbers in all.
  const sides = corners.flatMap((corner, index) => [...corner, ...(corners[(index + 1) % corners.length] ?? corner)]);
  return {
    kind: "lines",
    segments: new Float32Array(sides),
    widthPx: OUTLINE_PX,
    color: [...color, alpha],
    depthTest: true,
  };
}

/**
 * An image that is being calibrated counts too, even when it is neither selected nor under the
 * pointer.
 */
const isPointedAt = ({ selection, hover }: DocumentState, id: string): boolean =>
  [...selection, hover].some((item) => item?.kind === "feature" && item.featureId === id) ||
  canvasStore.getState().calibration?.featureId === id;

/**
 * An opacity that is being tried out wins over the stored one, but only for its own feature.
 */
function opacityOf({ id, opacity }: ReferenceImageFeature | DecalFeature): number {
  const { opacityPreview } = canvasStore.getState();
  return opacityPreview?.featureId === id ? opacityPreview.opacity : opacity;
}

const bitmapOf = ({ imageId }: ReferenceImageFeature | DecalFeature): ImageBitmap | null => {
  const picture = storedPicture(imageId);
  return picture ? pictureBitmap(picture) : null;
};

/** With what the running tool would change. */
const shownEvaluation = (state: DocumentState): EvaluationResult => shownPreview(state) ?? state.evaluation;

function imageBatches(image: ReferenceImageFeature, state: DocumentState): readonly DrawBatch[] {
  // Taken from the preview, so the image moves along while a tool is still running.
  const frame = placedImageFrame(image, shownEvaluation(state));
  if (!frame) return [];
  const corners = imageCorners(image, frame);
  const source = bitmapOf(image);
  const picture: readonly ImageBatch[] = source
    ? [{ kind: "image", source, corners: new Float32Array(corners.flat()), opacity: opacityOf(image), depthTest: true }]
    : [];
  const colours = currentColours();
  if (isPointedAt(state, image.id)) return [...picture, outline(corners, colours.selection, 1)];
  // Without a bitmap a fainter outline still shows where the image lies.
  return source ? picture : [outline(corners, colours.support, 0.8)];
}

interface LaidDecal {
  /** Those of the body when the decal was laid on it, and now. */
  readonly indices: Uint32Array;
  /**
   * Null when the decal meets no triangle. That is remembered as well, so the search isn't
   * repeated for each frame.
   */
  readonly mesh: DecalMesh | null;
  /**
   * The body's whole array, kept to tell by identity whether the body has moved since.
   */
  readonly shownPositions: Float32Array;
  /**
   * Three numbers for each vertex of the decal, taken from `shownPositions`.
   */
  readonly positions: Float32Array;
}

/**
 * Keyed by the feature object: a decal replaced by a new object is laid afresh, and the old entry
 * can be collected with its key.
 */
const laidDecals = new WeakMap<DecalFeature, LaidDecal>();

/** Laid on the body at rest: the picture would turn on its face if it followed a body that a pose turns. */
function laidDecal(decal: DecalFeature, shown: ResultBody, atRest: ResultBody | undefined): LaidDecal {
  const { indices, positions: shownPositions } = shown.mesh;
  const known = laidDecals.get(decal);
  if (known?.indices === indices && known.shownPositions === shownPositions) return known;
  // The body at rest serves only if it shares the index array. Otherwise its vertex numbers might
  // not fit the shown positions, and the shown body is used itself.
  const body = atRest?.mesh.indices === indices ? atRest : shown;
  // The same triangles keep their picture coordinates, so a new pose changes nothing but the
  // positions below.
  const mesh = known?.indices === indices ? known.mesh : decalMesh(decal, { bodies: [body] });
  const positions = mesh ? decalPositions(mesh, shownPositions) : new Float32Array();
  const laid = { indices, mesh, shownPositions, positions };
  laidDecals.set(decal, laid);
  return laid;
}

/**
 * A decal has its shape in `mesh`; all decals share these four zero corners.
 */
const NO_CORNERS = new Float32Array(12);

function decalBatches(decal: DecalFeature, state: DocumentState, scene: OverlayScene): readonly DrawBatch[] {
  const { bodyId } = decal.face;
  // Without isolation the optional call gives undefined, which is not false, so the body stays
  // visible.
  const isHidden = scene.hiddenBodyIds.includes(bodyId) || scene.isolatedBodyIds?.includes(bodyId) === false;
  const shown = isHidden ? undefined : findBody(scene, bodyId);
  // Checked before the decal is laid, so no mesh is searched for a picture that can't be drawn
  // yet. Unlike an image, such a decal gets no outline.
  const source = shown && bitmapOf(decal);
  if (!source) return [];
  // The scene's body may be posed; the one from the evaluation is the body at rest.
  const { mesh, positions } = laidDecal(decal, shown, findBody(shownEvaluation(state), bodyId));
  if (!mesh) return [];
  const onFace = { positions, uvs: mesh.uvs };
  return [{ kind: "image", source, corners: NO_CORNERS, mesh: onFace, opacity: opacityOf(decal), depthTest: true }];
}

/** The reference images and the decals. */
export const imagesOverlay: ViewportOverlay = {
  id: "canvas.images",
  order: 40,
  batches(scene): OverlayBatches {
    const state = documentStore.getState();
    const decals = canvasStore.getState().decalsHidden ? [] : shownDecals(state);
    const images = shownImages(state).flatMap((image) => imageBatches(image, state));
    return { surface: [...images, ...decals.flatMap((decal) => decalBatches(decal, state, scene))], last: [] };
  },
  // Uses the evaluation without the running tool's preview, unlike the drawing. A decal's id finds
  // no image and gives null.
  boundsOf(featureId) {
    const state = documentStore.getState();
    const image = shownImages(state).find(({ id }) => id === featureId);
    const frame = image && placedImageFrame(image, state.evaluation);
    return frame ? boundsOfCoordinates(imageCorners(image, frame).flat()) : null;
  },
  // Bitmaps, pictures and canvas settings can each change while the document stays the same. The
  // returned function ends all three subscriptions.
  subscribe(onChange) {
    return endingAll([
      subscribePictureBitmaps(onChange),
      imageStore.subscribe(onChange),
      canvasStore.subscribe(onChange),
    ]);
  },
};
