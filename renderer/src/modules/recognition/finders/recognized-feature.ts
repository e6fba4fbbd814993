import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";

import type { Axis } from "../geometry/axes.ts";
import type { BlendSize } from "../section/corner-blends.ts";
import type { Loop } from "../section/segment.ts";

export type RecognizedKind =
  | "extrude"
  | "revolve"
  | "hole"
  | "pocket"
  | "boss"
  | "fillet"
  | "chamfer"
  | "groove"
  | "thread"
  | "pattern"
  | "mirror";

type Unit = "mm" | "mm²" | "deg";

export interface RecognizedParam {
  readonly name: string;
  readonly value: number | string;
  readonly unit?: Unit;
}

export interface ExtrudeData {
  readonly kind: "extrude";
  /** On the lower cap. */
  readonly frame: PlaneFrame;
  readonly height: number;
  /** The outer one first. */
  readonly loops: readonly Loop[];
}

export interface RevolveData extends Axis {
  readonly kind: "revolve";
  /** Half the section: x is the distance from the axis, y the height along it. */
  readonly loop: Loop;
  readonly radial: Vec3;
}

export interface GrooveData {
  readonly kind: "groove";
  /** The radius of the floor, and of the surface that it is cut into. */
  readonly r0: number;
  readonly r1: number;
  readonly h0: number;
  readonly h1: number;
}

/** The edge that a blend took the place of. A chamfer's distances lie on the faces with these normals. */
export type SharpEdge = { readonly first?: Vec3 | undefined; readonly second?: Vec3 | undefined } & (
  | { readonly kind: "line"; readonly a: Vec3; readonly b: Vec3 }
  | { readonly kind: "circle"; readonly center: Vec3; readonly axis: Vec3; readonly radius: number }
);

export interface BlendData {
  readonly kind: "blend";
  readonly size: BlendSize;
  readonly edges: readonly SharpEdge[];
  /** Those of the base's profile come before pockets and bosses, the others after them. */
  readonly stage: "profile" | "edge";
}

export interface PrismData {
  readonly kind: "prism";
  /** The floor of a pocket, the top of a boss. */
  readonly capFace: number;
  /** The one flat face that it is sunk into or stands on. */
  readonly baseFace: number | null;
  readonly depth: number;
  /** At the far rim, with the cap's normal. */
  readonly frame: PlaneFrame;
  readonly loop: Loop;
  readonly walls: readonly number[];
  readonly area: number;
}

export interface HoleData {
  readonly kind: "hole";
  /** From the entry into the material. */
  readonly axis: Vec3;
  readonly entry: Vec3;
  readonly entryFace: number | null;
  readonly type: "simple" | "counterbore" | "countersink";
  /** Of the deepest bore, as are `wallFaces`. */
  readonly diameter: number;
  readonly through: boolean;
  readonly depth: number;
  readonly wallFaces: readonly number[];
  readonly counterbore?: { readonly diameter: number; readonly depth: number; readonly faces: readonly number[] };
  readonly countersink?: { readonly diameter: number; readonly angle: number };
  readonly drillPoint?: number;
  /** The metric size whose tap drill it is. */
  readonly thread?: string;
}

/** What no step is made from has nothing beyond its parameters. */
type FeatureData =
  | ExtrudeData
  | RevolveData
  | GrooveData
  | BlendData
  | PrismData
  | HoleData
  | { readonly kind: "thread" | "pattern" };

/** A feature as its finder gives it. */
export interface Found<Data extends FeatureData = FeatureData> {
  readonly kind: RecognizedKind;
  readonly label: string;
  /** Ascending indices of the faces that it explains. */
  readonly faces: readonly number[];
  readonly params: readonly RecognizedParam[];
  /** It can become steps of a rebuilt History. */
  readonly rebuild: boolean;
  /** It can get an edit handle. */
  readonly handle: boolean;
  readonly note?: string;
  /** Of a pattern: ids. */
  readonly members?: readonly string[];
  readonly data: Data;
}

export interface RecognizedFeature<Data extends FeatureData = FeatureData> extends Found<Data> {
  readonly id: string;
}

export interface FoundBase {
  readonly base: Found<ExtrudeData | RevolveData>;
  /** Blends and grooves that were taken out of its profile. */
  readonly extras: readonly Found[];
  /** Its own and those of the extras. */
  readonly faces: readonly number[];
}

export interface RecognitionResult {
  readonly bodyId: string;
  readonly bodyName: string;
  readonly createdBy: string;
  readonly faceCount: number;
  readonly volume: number;
  readonly features: readonly RecognizedFeature[];
  readonly unrecognized: readonly number[];
  readonly faceKeys: readonly string[];
  /** Only when there is a base and every face is explained. */
  readonly baseId: string | null;
  readonly ms: { readonly recognize: number; readonly index: number };
}

export const featuresWith = <Kind extends FeatureData["kind"]>(features: readonly RecognizedFeature[], kind: Kind) =>
  features.filter(
    (feature): feature is RecognizedFeature<Extract<FeatureData, { readonly kind: Kind }>> =>
      feature.data.kind === kind,
  );

export const faceKeysOf = ({ faceKeys }: RecognitionResult, faces: readonly number[]): string[] =>
  faces.flatMap((face) => faceKeys[face] ?? []);

/** Patterns and symmetries tell of other features, and have no faces of their own. */
export const isArrangement = ({ data }: Found): boolean => data.kind === "pattern";

export const measured = (name: string, value: number, unit: Unit = "mm"): RecognizedParam => ({
  name,
  value: roundTo(value, 4),
  unit,
});
