import type { Matrix4 } from "#foundation/basics/math/matrix4.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { PrincipalPlane } from "#foundation/model/references/plane-frame.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import type { Section } from "#foundation/viewing/section/section-plane.ts";
import type { RenderMode } from "#store/document/display-modes.ts";
import type { AxisIndex } from "#view/picking/pick-target.ts";
import type { DrawBatch, Rgb } from "#view/render/frame.ts";

import type { Environment } from "./surroundings/environment.ts";

/** The colours of the theme. */
export interface SceneColours {
  /** A light background. */
  readonly light: boolean;
  readonly background: Rgb;
  readonly gridMinor: Rgb;
  readonly gridMajor: Rgb;
  readonly axisX: Rgb;
  readonly axisY: Rgb;
  readonly axisZ: Rgb;
  readonly bodyEdge: Rgb;
  readonly selection: Rgb;
  /** What is shown only for orientation. */
  readonly support: Rgb;
  readonly hover: Rgb;
  readonly activePreview: Rgb;
  readonly sketchOutline: Rgb;
  readonly error: Rgb;
  readonly wire: Rgb;
}

export interface SceneSection extends Section {
  readonly enabled: boolean;
  /** The box of what the document shows. */
  readonly bounds: Bounds | null;
  /** Shows the cut alone, without the bodies. */
  readonly sectionOnly: boolean;
  /** With `sectionOnly`: faint lines of the bodies behind the cut. */
  readonly background: boolean;
}

/** A construction plane or axis. */
export interface SceneDatum {
  readonly featureId: string;
  readonly kind: "plane" | "axis";
  readonly frame: PlaneFrame;
  readonly center: Vec3;
  /** Half the side of a plane, or half the length of an axis. */
  readonly size: number;
  readonly state: "normal" | "selected" | "hovered" | "error";
  /** Fainter, and not to be picked. */
  readonly ghost?: boolean;
}

export interface SceneArrow {
  readonly handle: string;
  readonly base: Vec3;
  readonly dir: Vec3;
  readonly length: number;
  readonly hovered: boolean;
}

/** An arc from `ref`, or a full ring, about an axis. */
export interface SceneAngle {
  readonly handle: string;
  readonly center: Vec3;
  readonly axis: Vec3;
  readonly ref: Vec3;
  readonly radius: number;
  /** In degrees. */
  readonly value: number;
  readonly ring: boolean;
  readonly color?: Rgb | null | undefined;
  readonly hovered: boolean;
}

export interface SceneGuides {
  readonly lines: readonly (readonly [Vec3, Vec3])[];
  readonly planes: readonly (readonly [Vec3, Vec3, Vec3, Vec3])[];
}

export interface ScenePivot {
  readonly point: Vec3;
  readonly hovered: boolean;
  readonly pickable: boolean;
}

export interface ExtrudeArrow {
  readonly origin: Vec3;
  readonly normal: Vec3;
  /** Negative against the normal. */
  readonly distance: number;
  readonly hovered: boolean;
}

/** Three arrows, and tiles between them that move in two directions at once. */
export interface MoveGizmo {
  readonly origin: Vec3;
  readonly delta: { readonly dx: number; readonly dy: number; readonly dz: number };
  /** Unit vectors; those of the world when absent. */
  readonly axes?: readonly [Vec3, Vec3, Vec3];
  readonly hiddenAxes: readonly AxisIndex[];
  /** Named by the axis that each tile stands on. */
  readonly tiles: readonly AxisIndex[];
  readonly hoveredAxis: AxisIndex | null;
  readonly hoveredTile: AxisIndex | null;
}

/** What the pose and the exploded view do to bodies, by body id. */
export type BodyTransforms = ReadonlyMap<string, Matrix4>;

/** How the model is to be drawn. */
export interface SceneDisplay {
  /** "shaded", "wireframe", "xray", "visualized", "zebra" or "curvature"; any other is drawn as "shaded". */
  readonly displayMode: RenderMode;
  readonly edgesVisible: boolean;
  readonly hiddenEdgesVisible: boolean;
  readonly axesVisible: boolean;
  readonly gridVisible: boolean;
  /** In millimetres. */
  readonly gridStep: number;
  readonly gridPlane: PrincipalPlane;
  /** With shadows and darker creases. */
  readonly highQuality: boolean;
  readonly xrayOpacity: number;
  /** The lighting of the "visualized" mode. */
  readonly visualization: Environment | null;
  readonly section: SceneSection;
}

/** What the document and the running tool show. */
export interface SceneContent {
  readonly bodies: readonly ResultBody[];
  readonly hiddenBodyIds: readonly string[];
  readonly isolatedBodyIds: readonly string[] | null;
  readonly bodyTransforms: BodyTransforms | null;
  /** By body id. */
  readonly materials: ReadonlyMap<string, string>;
  readonly opacities: ReadonlyMap<string, number>;
  readonly extrudePreviewBodyId: string | null;
  /** Bodies that the running tool would make. */
  readonly previewNewBodyIds: readonly string[];
  /** Bodies whose new faces are to stand out. */
  readonly previewAccentBodyIds: readonly string[];
  /** What the keys of those faces begin with. */
  readonly previewFaceKeyPrefix: string | null;
  /** Outlines for orientation, such as of a body before it was moved. */
  readonly ghostBodies: readonly ResultBody[];
  readonly sketches: readonly EvaluatedSketch[];
  /** Tools that take an axis pick straight sketch curves. */
  readonly pickSketchLines: boolean;
  readonly pickSketchCurves: boolean;
  readonly datums: readonly SceneDatum[];
  readonly selection: readonly SelectionItem[];
  readonly hover: SelectionItem | null;
  /** The edges that made a step fail: six numbers for each segment. */
  readonly errorHighlight: { readonly segments: readonly Float32Array[] } | null;
}

/** What the user drags. */
export interface SceneHandles {
  readonly extrudeHandle: ExtrudeArrow | null;
  readonly moveHandle: MoveGizmo | null;
  readonly axisHandles: readonly SceneArrow[];
  readonly angleHandles: readonly SceneAngle[];
  readonly guides: SceneGuides | null;
  readonly pivot: ScenePivot | null;
}

/** Everything that a picture of the 3D view depends on. Records and lists are replaced, never changed in place. */
export interface SceneInputs extends SceneDisplay, SceneContent, SceneHandles {
  readonly pose: CameraPose;
  /** The width over the height. */
  readonly aspect: number;
  /** In device pixels. */
  readonly viewportHeightPx: number;
  /** Device pixels for a logical pixel. */
  readonly dpr: number;
  /** How much larger than for a mouse everything is that can be hit. */
  readonly hitScale: number;
  /** How much larger knobs are drawn. */
  readonly handleScale: number;
  readonly colors: SceneColours;
  /** The normal of the plane that is being drawn on. */
  readonly sketchNormal: Vec3 | null;
  /** What modules draw with the model, and after everything else. */
  readonly extraOverlays: readonly DrawBatch[];
  readonly extraOverlaysLast: readonly DrawBatch[];
  readonly measureLines: readonly DrawBatch[];
  /** For an image: everything in full, and hardly anything to pick. */
  readonly forExport: boolean;
}

const NOTHING: readonly never[] = [];

/** An empty scene in its usual look; whoever needs a picture says only what is different. */
export const PLAIN_SCENE: Omit<SceneInputs, "pose" | "aspect" | "viewportHeightPx" | "colors"> = {
  dpr: 1,
  hitScale: 1,
  handleScale: 1,
  displayMode: "shaded",
  edgesVisible: true,
  hiddenEdgesVisible: false,
  axesVisible: true,
  gridVisible: true,
  gridStep: 5,
  gridPlane: "XY",
  highQuality: true,
  xrayOpacity: 0.32,
  visualization: null,
  section: {
    enabled: false,
    axis: "Z",
    offset: 0,
    flipped: false,
    plane: null,
    bounds: null,
    sectionOnly: false,
    background: false,
  },
  bodies: NOTHING,
  hiddenBodyIds: NOTHING,
  isolatedBodyIds: null,
  bodyTransforms: null,
  materials: new Map(),
  opacities: new Map(),
  extrudePreviewBodyId: null,
  previewNewBodyIds: NOTHING,
  previewAccentBodyIds: NOTHING,
  previewFaceKeyPrefix: null,
  ghostBodies: NOTHING,
  sketches: NOTHING,
  pickSketchLines: false,
  pickSketchCurves: false,
  datums: NOTHING,
  selection: NOTHING,
  hover: null,
  errorHighlight: null,
  extrudeHandle: null,
  moveHandle: null,
  axisHandles: NOTHING,
  angleHandles: NOTHING,
  guides: null,
  pivot: null,
  sketchNormal: null,
  extraOverlays: NOTHING,
  extraOverlaysLast: NOTHING,
  measureLines: NOTHING,
  forExport: false,
};
