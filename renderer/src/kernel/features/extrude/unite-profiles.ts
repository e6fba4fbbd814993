/*
 * Groups profiles whose boxes come together, fuses each group into as few faces as it can, and
 * traces every resulting face and edge back to the profiles and segments it came from. A profile
 * on its own skips the fusing. Where fusing fails or changes the total area, the group's profiles
 * come back one by one, and keepApart turns false to say that they may touch.
 */
import type { Box3 } from "#foundation/geometry/box3.ts";
import { areApart, roughBoxOf } from "#kernel/library/geometry/boxes.ts";
import { faceArea } from "#kernel/library/geometry/face-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { drainList, edgesOf, facesOf, listOfShapes } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { SIMPLIFY_ANGLE } from "#kernel/operations/boolean.ts";
import type { ResolvedProfile } from "#kernel/sketches/resolve-profiles.ts";

/** A face to extrude. */
export interface ExtrudeBase {
  readonly face: TopoDS_Face;
  /** The numbers of the profiles that it consists of. */
  readonly profiles: readonly number[];
  /**
   * An edge that no segment can be traced to is left out, so these may be fewer than the edges of
   * the face.
   */
  readonly edges: readonly BaseEdge[];
}

export interface BaseEdge {
  readonly edge: TopoDS_Edge;
  /** Which profile the edge belongs to, and to which segment there: "0:line1". Several where edges were joined. */
  readonly sides: readonly string[];
}

export interface ExtrudeBases {
  readonly bases: readonly ExtrudeBase[];
  /** Whether none touches another. */
  readonly keepApart: boolean;
}

/**
 * A share of the united area, not an absolute limit: at an area of 200, a difference of up to
 * 0.0002 passes.
 */
const AREA_TOLERANCE = 1e-6;

/**
 * Makes one face of profiles that touch each other: extruded apart they would have to be joined again, and leaning walls
 * would part them.
 */
export function uniteProfiles(
  { oc, isFailure }: Pick<KernelContext, "oc" | "isFailure">,
  profiles: readonly ResolvedProfile[],
): ExtrudeBases {
  // Groups are apart by their boxes, so only a group that could not be united can make this false.
  let keepApart = true;
  const bases = touchingGroups(oc, profiles).flatMap((group) => {
    if (group.length === 1) return group.map(baseOf);
    try {
      return united(oc, group);
    } catch (error) {
      // Errors that isFailure recognises go on to the caller; others only mean that this group
      // stays in pieces.
      if (isFailure(error)) throw error;
      keepApart = false;
      return group.map(baseOf);
    }
  });
  return { bases, keepApart };
}

/**
 * Nothing was joined here, so each edge has exactly one side, in the same "profile:segment" form
 * that united gives.
 */
const baseOf = ({ face, profileIndex, segments }: ResolvedProfile): ExtrudeBase => ({
  face,
  profiles: [profileIndex],
  edges: segments.map(({ edge, segment }) => ({ edge, sides: [`${profileIndex}:${segment}`] })),
});

/** Goes by the boxes, so that a group may hold profiles that keep apart after all. */
function touchingGroups(oc: Oc, profiles: readonly ResolvedProfile[]): readonly (readonly ResolvedProfile[])[] {
  let groups: readonly { readonly profiles: readonly ResolvedProfile[]; readonly boxes: readonly Box3[] }[] = [];
  if (profiles.length === 1) return [profiles];
  for (const profile of profiles) {
    const box = roughBoxOf(oc, profile.face);
    // A group is apart only if the new box is apart from every box in it; one near box is enough
    // to join.
    const isApart = ({ boxes }: (typeof groups)[number]) => boxes.every((other) => areApart(box, other));
    const touching = groups.filter((group) => !isApart(group));
    // A new profile can link groups that were separate. With boxes at 0–2 and 4–6 along a line
    // there are two groups; a third at 1–5 meets both, and all three become one.
    groups = [
      ...groups.filter((group) => !touching.includes(group)),
      {
        profiles: [...touching.flatMap((group) => group.profiles), profile],
        boxes: [...touching.flatMap((group) => group.boxes), box],
      },
    ];
  }
  return groups.map((group) => group.profiles);
}

function united(oc: Oc, profiles: readonly ResolvedProfile[]): readonly ExtrudeBase[] {
  const [first, ...others] = profiles.map(({ face }) => face);
  const maker = new oc.BRepAlgoAPI_Fuse();
  maker.SetArguments(listOfShapes(oc, first ? [first] : []));
  maker.SetTools(listOfShapes(oc, others));
  // The profiles' own faces and edges are still needed below for tracing and for the areas, and by
  // the caller if this throws, so the fuse must not alter them.
  maker.SetNonDestructive(true);
  maker.Build(new oc.Message_ProgressRange());
  if (maker.HasErrors()) throw new Error("Uniting profiles failed");
  // Merges faces that continue each other, and edges likewise, which removes the seams between
  // profiles. It has to come before the calls of Modified, so that these lead to the merged
  // shapes.
  maker.SimplifyResult(true, true, SIMPLIFY_ANGLE);

  const successorsOf = (shape: TopoDS_Shape): readonly TopoDS_Shape[] => {
    const modified = drainList(maker.Modified(shape));
    // An empty list means unchanged or gone. The shape then stands for itself, and one that is
    // gone matches nothing in the result.
    return modified.length > 0 ? modified : [shape];
  };
  const successors = profiles.map(({ face, profileIndex, segments }) => ({
    profileIndex,
    faces: successorsOf(face),
    edges: segments.map(({ edge, segment }) => ({ side: `${profileIndex}:${segment}`, edges: successorsOf(edge) })),
  }));
  const faces = facesOf(oc, maker.Shape());
  // The areas add up only if no profile was lost and none overlap. Two squares of 100 that share a
  // side must give 200.
  const area = areaOf(oc, faces);
  if (
    Math.abs(
      area -
        areaOf(
          oc,
          profiles.map(({ face }) => face),
        ),
    ) >
    AREA_TOLERANCE * area
  ) {
    throw new Error("Uniting profiles lost a part of them");
  }
  return faces.map((face) => {
    // IsSame disregards orientation, which may differ between the traced face and the one in the
    // result.
    const parts = successors.filter((profile) => profile.faces.some((part) => part.IsSame(face)));
    const sides = parts.flatMap((profile) => profile.edges);
    return {
      face,
      profiles: parts.map(({ profileIndex }) => profileIndex),
      edges: edgesOf(oc, face).flatMap((edge) => {
        const along = sides.filter(({ edges }) => edges.some((part) => part.IsSame(edge)));
        // An edge joined from two profiles lists both, such as "0:line1" and "1:line1". The set
        // drops repeats where several edges of one segment ended up in it.
        return along.length > 0 ? [{ edge, sides: [...new Set(along.map(({ side }) => side))] }] : [];
      }),
    };
  });
}

const areaOf = (oc: Oc, faces: readonly TopoDS_Face[]): number =>
  faces.reduce((sum, face) => sum + faceArea(oc, face), 0);
