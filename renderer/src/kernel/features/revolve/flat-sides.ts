import type { SideNames } from "#foundation/model/references/side-names.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import type { ProfileSegment, ResolvedProfile } from "#kernel/sketches/resolve-profiles.ts";

/**
 * Names the flat sides of turned profiles. Several curves may have their middle in the plane of one: two shoulders of one
 * height, or a hub as high as twice its flange. That ends when a size changes, and the side keeps its name.
 */
export class FlatSides {
  /** Of those sides that aren't named after the curve that swept them. */
  readonly names: Record<string, string> = {};
  readonly #context: Pick<KernelContext, "oc" | "topologyOf">;
  readonly #known: SideNames | undefined;

  constructor(context: Pick<KernelContext, "oc" | "topologyOf">, known: SideNames | undefined) {
    this.#context = context;
    this.#known = known;
  }

  /** With the names that are known; part of a turn, of which the library tells all, has to keep them as well. */
  withNames({ profileIndex, segments }: ResolvedProfile): readonly ProfileSegment[] {
    return segments.map(({ edge, segment, midpoint }) => {
      const name = this.#known?.[`${profileIndex}:${segment}`];
      return { edge, segment: name ?? segment, midpoint };
    });
  }

  /** Of one of the solid's faces, and the curves of the profile with their middle in its plane. */
  nameOf(solid: TopoDS_Shape, side: number, profile: number, inPlane: readonly ProfileSegment[]): string | undefined {
    const first = inPlane[0]?.segment;
    const own = inPlane.length > 1 ? this.#sweeperOf(solid, side, inPlane) : first;
    if (this.#known) return own;
    if (own !== undefined && first !== undefined && own !== first) this.names[`${profile}:${own}`] = first;
    return first;
  }

  #sweeperOf(solid: TopoDS_Shape, side: number, inPlane: readonly ProfileSegment[]): string | undefined {
    const { oc, topologyOf } = this.#context;
    const face = topologyOf(solid).faces[side];
    if (!face) return undefined;
    const distances = inPlane.map(({ midpoint }) => pointToShapeDistance(oc, midpoint, face));
    return inPlane[distances.indexOf(Math.min(...distances))]?.segment;
  }
}
