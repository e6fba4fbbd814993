/*
 * Renders an agent's picture with the renderer of the 3D view. The scene is laid over PLAIN_SCENE,
 * so what isn't set here comes from there and not from what the user sees. Tints become
 * translucent triangle ranges over the faces, and markers become lines that ignore depth. Line
 * widths and marker signs are measured against a fixed reference height, so they keep their
 * proportion to the picture at any size.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { viewDepth, worldPerPixel } from "#foundation/viewing/camera/camera-matrices.ts";
import { cameraBasis, type CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { markerSigns } from "#foundation/viewing/raster/marker-signs.ts";
import type { RenderMarker, Tint } from "#foundation/viewing/raster/software-render-input.ts";
import { renderViewPixels } from "#view/capture/view-capture.ts";
import { viewportOverlayBatches } from "#view/extensions/viewport-overlays.ts";
import type { DrawBatch, LineBatch, MeshRangeBatch } from "#view/render/frame.ts";
import { transformedBodies } from "#view/scene/bodies/transformed-bodies.ts";
import { PLAIN_SCENE } from "#view/scene/scene-inputs.ts";

import type { RenderScene } from "./render-scene.ts";
import type { ViewOptions } from "./view-options.ts";

/** Widths and sizes are those of a picture of this height. */
const REFERENCE_HEIGHT = 600;

/** With the renderer of the 3D view on the page, so that the picture looks like the app. */
export async function renderOnGpu(
  scene: RenderScene,
  pose: CameraPose,
  { width, height, mode, background, axes }: ViewOptions,
): Promise<Uint8ClampedArray<ArrayBuffer>> {
  const { evaluation, bodies, referenceMeshes, transforms, section, selection, materials, opacities } = scene;
  const drawnIds = new Set(bodies.map(({ id }) => id));
  // The renderer is given all evaluated bodies, so those not chosen must be named as hidden.
  const hiddenBodyIds = evaluation.bodies.map(({ id }) => id).filter((id) => !drawnIds.has(id));
  // The overlays get the bodies both moved and at rest, together with the same hidden ids as the
  // renderer, so that the two agree on what is shown.
  const overlays = viewportOverlayBatches(
    {
      bodies: transformedBodies(evaluation.bodies, transforms),
      transforms,
      bodiesAtRest: evaluation.bodies,
      hiddenBodyIds,
      isolatedBodyIds: null,
    },
    { forAgent: true },
  );
  // The mode "shadedEdges" is split in two: the display mode is "shaded" and the edges are
  // switched on. Plain "shaded" is the one mode drawn without edges. Tints follow the surface
  // overlays in the list.
  const { rgba } = await renderViewPixels({
    width,
    height,
    referenceHeight: REFERENCE_HEIGHT,
    transparent: background === "transparent",
    grid: false,
    edges: mode !== "shaded",
    scene: {
      ...PLAIN_SCENE,
      pose,
      bodies: [...evaluation.bodies, ...referenceMeshes],
      hiddenBodyIds,
      bodyTransforms: transforms,
      materials,
      opacities,
      displayMode: mode === "shadedEdges" ? "shaded" : mode,
      selection,
      section: section ?? PLAIN_SCENE.section,
      extraOverlays: [...overlays.surface, ...tintBatches(scene)],
      extraOverlaysLast: overlays.last,
      measureLines: markerLines(scene.markers, pose),
      axesVisible: axes,
    },
  });
  return rgba;
}

/** Colours laid over faces. */
const tintBatches = ({ bodies, marks }: RenderScene): readonly DrawBatch[] =>
  bodies.flatMap(({ id, faces, mesh: { positions, indices } }) => {
    const { tint, faceTints } = marks.of(id);
    // Opacity grows with the amount and stops at 0.72: an amount of 0.3 gives 0.41, 0.7 gives
    // 0.69, and 1 would give 0.9 but is held at 0.72. The surface stays visible beneath.
    const range = (firstTriangle: number, triangleCount: number, { color, amount }: Tint): MeshRangeBatch => ({
      kind: "meshRange",
      positions,
      indices,
      firstTriangle,
      triangleCount,
      color: [...color, Math.min(0.72, 0.2 + 0.7 * amount)],
      depthTest: true,
    });
    // Without face tints one range covers the whole mesh; three indices make a triangle, hence the
    // division.
    if (!faceTints || faceTints.size === 0) return tint ? [range(0, indices.length / 3, tint)] : [];
    return faces.flatMap(({ triangleStart, triangleCount }, index) => {
      // A face's own tint replaces that of the body. Laying both over each other would add up
      // their opacities.
      const own = faceTints.get(index) ?? tint;
      return own ? [range(triangleStart, triangleCount, own)] : [];
    });
  });

/** Each marker on a white halo, through everything. */
function markerLines(markers: readonly RenderMarker[], pose: CameraPose): readonly LineBatch[] {
  const { right, up } = cameraBasis(pose);
  // Shifts a point across the picture by pixels of the reference height. If a pixel at its depth
  // spans 0.5 units, a stroke end at 4 across lies 2 units along `right`, so signs look equally
  // large near and far.
  const near = (point: Vec3, [across, upwards]: Vec2): Vec3 => {
    const pixel = worldPerPixel(pose, viewDepth(pose, point), REFERENCE_HEIGHT);
    return vecAdd(point, vecAdd(vecScale(right, across * pixel), vecScale(up, upwards * pixel)));
  };
  return markers.flatMap((marker): readonly LineBatch[] => {
    const signs = markerSigns(marker).flatMap(([place, strokes]) => strokes.flat().map((end) => near(place, end)));
    // Flattened twice, from pairs to points and from points to plain numbers, so that each segment
    // takes six of them.
    const ends = [...(marker.segments ?? []).flat(), ...signs].flat();
    // flatMap doesn't unpack typed arrays, so each line is copied into a plain array first.
    const segments = Float32Array.from([...(marker.lines ?? []).flatMap((line) => Array.from(line)), ...ends]);
    if (segments.length === 0) return [];
    const drawn = { kind: "lines", segments, depthTest: false, noClip: true } as const;
    // The order matters: the white line of 5 pixels comes first, and the coloured one of 3 over it
    // leaves a rim of 1 on each side.
    return [
      { ...drawn, color: [1, 1, 1, 0.9], widthPx: 5 },
      { ...drawn, color: [...marker.color, 1], widthPx: 3 },
    ];
  });
}
