/**
 * What the renderer is told to draw. All places are in millimetres and, unless a batch has a `model`, in the world's
 * own axes; widths are in logical pixels, whatever the density of the screen.
 *
 * Records and arrays stay as they are once handed over: what changes is a new record with new arrays.
 */
import type { Matrix4 } from "#foundation/basics/math/matrix4.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";

/** From 0 to 1, as colours are written in style sheets. */
export type Rgb = readonly [red: number, green: number, blue: number];
export type Rgba = readonly [red: number, green: number, blue: number, alpha: number];

/** The radii between which curvature is shown in different colours, in millimetres. */
export interface CurvatureRange {
  readonly min: number;
  readonly max: number;
}

const staticArrays = new WeakSet<object>();

/** Promises that the array will be drawn in many frames: it is copied to the graphics memory once and found there again. */
export function markStatic<T extends Float32Array | Uint32Array>(array: T): T {
  staticArrays.add(array);
  return array;
}

export const isStatic = (array: Float32Array | Uint32Array): boolean => staticArrays.has(array);

/** The section plane: it takes away every point p with p · normal > offset. */
export interface ClipPlane {
  readonly enabled: boolean;
  readonly normal: Vec3;
  readonly offset: number;
}

export interface SurfaceMaterial {
  /** From 0, a mirror, to 1, chalk. */
  readonly roughness: number;
  readonly specular: number;
  readonly metalness: number;
  readonly clearcoat: number;
  /** How far the main light reaches round to the dark side. */
  readonly wrap: number;
}

export const DEFAULT_MATERIAL: SurfaceMaterial = {
  roughness: 0.6,
  specular: 0.22,
  metalness: 0,
  clearcoat: 0,
  wrap: 0.1,
};

/** Triangles without a look of their own: they cast shadows and fill what a section opens. */
export interface MeshBatch {
  /** x y z for each vertex. */
  readonly positions: Float32Array;
  /** Three for each triangle. */
  readonly indices: Uint32Array;
  readonly model?: Matrix4 | undefined;
}

/** A shaded surface. */
export interface LitBatch {
  readonly positions: Float32Array;
  readonly normals: Float32Array;
  /** Without them the vertices are taken three by three. */
  readonly indices?: Uint32Array | undefined;
  /** For each vertex in 1/mm, positive where the surface bulges outwards; "curvature" shading shows it. */
  readonly curvature?: Float32Array | undefined;
  readonly color: Rgb;
  /** Below 1 the batch is blended over what is drawn already. */
  readonly alpha: number;
  readonly material?: SurfaceMaterial | undefined;
  /** Light that the surface gives off by itself. */
  readonly emissive?: Rgb | undefined;
  readonly shading: "lit" | "zebra" | "curvature";
  readonly depthTest: boolean;
  readonly depthWrite: boolean;
  /** Moves the surface a little away from the eye, so that lines on it win. */
  readonly polygonOffset: boolean;
  readonly model?: Matrix4 | undefined;
  /** Draws one copy for each 16 numbers, which are its model matrix; `model` doesn't count then. */
  readonly instances?: Float32Array | undefined;
}

/** Lines of the same width on the screen at any distance. */
export interface LineBatch {
  readonly kind: "lines";
  /** Both ends of each segment: 6 numbers. With `silhouette` 12: the normals of the two triangles at the edge follow. */
  readonly segments: Float32Array;
  /** Draws only the edges at which one triangle faces the eye and the other one looks away. */
  readonly silhouette?: boolean | undefined;
  /** The run of segments to draw; all of them when absent. */
  readonly first?: number | undefined;
  readonly count?: number | undefined;
  readonly widthPx: number;
  readonly color: Rgba;
  /** The length of dashes and gaps. */
  readonly dashPx?: number | undefined;
  readonly depthTest: boolean;
  /** Draws only what lies behind a surface. */
  readonly hiddenOnly?: boolean | undefined;
  /** Not cut by the section plane. */
  readonly noClip?: boolean | undefined;
  readonly model?: Matrix4 | undefined;
}

/** A run of a mesh's triangles in one colour, such as a highlighted face. */
export interface MeshRangeBatch extends MeshBatch {
  readonly kind: "meshRange";
  readonly firstTriangle: number;
  readonly triangleCount: number;
  readonly color: Rgba;
  readonly depthTest: boolean;
  readonly noClip?: boolean | undefined;
}

/** A picture that stands in the scene, or lies on a surface. */
export interface ImageBatch {
  readonly kind: "image";
  readonly source: TexImageSource;
  readonly opacity: number;
  /** Four points: the picture's bottom left, bottom right, top right and top left. */
  readonly corners: Float32Array;
  /** Lays the picture on these triangles instead; what has a uv outside 0 to 1 stays free, and v grows downwards. */
  readonly mesh?: { readonly positions: Float32Array; readonly uvs: Float32Array } | undefined;
  readonly depthTest: boolean;
  readonly noClip?: boolean | undefined;
}

/** Plain coloured triangles, three vertices each, or hairlines of one device pixel, two vertices each. */
export interface FlatBatch {
  readonly kind?: undefined;
  readonly positions: Float32Array;
  /** Red, green, blue and alpha for each vertex. */
  readonly colors: Float32Array;
  readonly mode: "triangles" | "lines";
  /** The two world axes in whose plane it all lies; it then gives way to surfaces that lie just above that plane. */
  readonly plane?: readonly [number, number] | undefined;
  readonly depthTest: boolean;
  readonly noClip?: boolean | undefined;
}

export type DrawBatch = FlatBatch | LineBatch | MeshRangeBatch | ImageBatch;

export interface FrameDepth {
  /** The clip range of the camera. */
  readonly near: number;
  readonly far: number;
  readonly orthographic: boolean;
  /** Millimetres for a logical pixel: at any depth in a parallel view, else at a depth of 1 mm. */
  readonly worldPerPxAt1: number;
  /** How far depth-tested lines stand out of the surface they run along, in clip space. */
  readonly lineBias?: number | undefined;
}

export const DEFAULT_LINE_BIAS = 4e-5;

export interface FrameLighting {
  /** Unit vectors towards the lights. */
  readonly keyDir: Vec3;
  readonly fillDir: Vec3;
  /** The camera's own unit vectors. */
  readonly right: Vec3;
  readonly up: Vec3;
  /** The light from above and from below. */
  readonly sky: Rgb;
  readonly ground: Rgb;
  /** Multiplies the two lights. */
  readonly keyStrength?: number | undefined;
}

export const DEFAULT_LIGHTING: FrameLighting = {
  keyDir: vecNormalize([0.45, 0.35, 0.82]),
  fillDir: vecNormalize([-0.6, -0.2, 0.3]),
  right: [1, 0, 0],
  up: [0, 0, 1],
  sky: [0.82, 0.86, 0.92],
  ground: [0.32, 0.3, 0.28],
};

/** Darker creases and contacts. */
export interface AmbientOcclusion {
  readonly radiusPx: number;
  /** From 0 to 1. */
  readonly strength: number;
}

export interface ShadowCaster extends MeshBatch {
  /** As in a `LitBatch`. */
  readonly instances?: Float32Array | undefined;
}

/** A soft shadow on the ground under the bodies. */
export interface ContactShadow {
  /** Changes whenever the casters or the ground do; the shadow is worked out again only then. */
  readonly key: string;
  /** The rectangle of ground that may lie in shadow. */
  readonly min: Vec2;
  readonly max: Vec2;
  readonly z: number;
  /** The highest point of the casters. */
  readonly top: number;
  readonly casters: readonly ShadowCaster[];
  readonly strength: number;
  /** The strength of a faint light on the ground, which makes the shadow visible in front of a dark background. */
  readonly pool?: number | undefined;
}

/** A closed body whose inside is filled where the section plane opens it. */
export interface CappedBody extends MeshBatch {
  readonly color: Rgb;
}

export interface SectionCaps {
  /** The corners, in order, of a rectangle in the section plane that reaches past all the bodies. */
  readonly plane: readonly [Vec3, Vec3, Vec3, Vec3];
  readonly bodies: readonly CappedBody[];
  readonly hatch: boolean;
}

/** Everything that one picture shows. */
export interface RenderFrame {
  /** From the world to clip space. */
  readonly viewProj: Matrix4;
  readonly cameraPosition: Vec3;
  readonly background: Rgb;
  /** In the order in which they are drawn: those that don't write depth come last. */
  readonly lit: readonly LitBatch[];
  /** Drawn after the bodies and under the contact shadow; leaves no depth behind. */
  readonly underlay?: readonly DrawBatch[] | undefined;
  readonly flat: readonly DrawBatch[];
  readonly clip: ClipPlane;
  /** Device pixels for a logical pixel; 1 when absent. */
  readonly pxScale?: number | undefined;
  readonly depth?: FrameDepth | undefined;
  readonly lighting?: FrameLighting | undefined;
  readonly ao?: AmbientOcclusion | null | undefined;
  readonly shadow?: ContactShadow | null | undefined;
  readonly caps?: SectionCaps | null | undefined;
  /** For "curvature" shading. */
  readonly curvatureRange?: CurvatureRange | undefined;
  readonly zebraStripes?: number | undefined;
}

/** A mesh of which each face has its own pick id. */
export interface MeshPickBatch extends MeshBatch {
  readonly kind: "mesh";
  /** For each vertex what is added to `baseId`; a triangle takes the number of its last vertex. */
  readonly localIndex: Float32Array;
  readonly baseId: number;
  /** Hides nothing that is drawn after it. */
  readonly seeThrough?: boolean | undefined;
  /** Wins over the surface it lies on. */
  readonly lift?: boolean | undefined;
}

/** A closed body that is hit where the section plane opens it. */
export interface CutPickBatch extends MeshBatch {
  readonly kind: "cut";
  readonly id: number;
  readonly plane: SectionCaps["plane"];
}

/** Lines that are hit within their width. */
export interface LinePickBatch {
  readonly kind: "lines";
  /** Both ends of each segment: 6 numbers. */
  readonly segments: Float32Array;
  /** For each segment what is added to `baseId`. */
  readonly localIndex: Float32Array;
  readonly baseId: number;
  readonly widthPx: number;
  /** Hit through everything drawn before it, and not cut by the section plane. */
  readonly onTop?: boolean | undefined;
  readonly seeThrough?: boolean | undefined;
  readonly model?: Matrix4 | undefined;
}

/** One thing with one pick id. */
export interface PlainPickBatch {
  readonly kind?: undefined;
  readonly positions: Float32Array;
  readonly id: number;
  readonly mode: "triangles" | "lines";
  readonly onTop?: boolean | undefined;
  /** Hit only where nothing else is, and no surface for the orbit to turn about. */
  readonly under?: boolean | undefined;
}

/** What the pointer can hit; pick ids count from 1, and 0 is nothing. */
export type PickBatch = MeshPickBatch | CutPickBatch | LinePickBatch | PlainPickBatch;
