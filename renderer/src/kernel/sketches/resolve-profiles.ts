/*
 * Turns a step's reference to a profile into planar faces ready to sweep, with the names and
 * points that go with them. A reference to a body's face leads to one copied face; a reference to
 * a sketch first has its regions chosen and numbered by resolveRegions and then built one by one.
 * The sketch step must have been evaluated before, because its feature, its result and its regions
 * are read from the shared evaluation state. What cannot be resolved throws a FeatureError, while
 * a region that was merely found again is reported through state.warn.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import { isDeletedRegion, type ExtrudeProfile } from "#foundation/model/feature-kinds/profile-ref.ts";
import { newOpenings } from "#foundation/model/profiles/following/new-openings.ts";
import { regionNumbers, rememberRegions } from "#foundation/model/profiles/following/region-memory/region-memory.ts";
import { curvesAround, withWholeSides } from "#foundation/model/profiles/following/whole-sides/whole-sides.ts";
import type { SketchProfile } from "#foundation/model/profiles/sketch-profile.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { succeedingRegions } from "#foundation/model/profiles/succession/succeeding-regions.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { planePoint } from "#foundation/model/references/plane-frame.ts";
import { compareText } from "#foundation/model/references/topology-keys.ts";
import { withGeometry, type SketchFeature } from "#foundation/model/sketch/sketch.ts";
import { followSources } from "#foundation/sketch-solver/follow-sources.ts";
import { pointOnEdgeAt, sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { TopoDS_Edge, TopoDS_Face } from "#kernel/library/oc.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import { reworded } from "#kernel/model/failing-as.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { requireBody } from "#kernel/references/require-body.ts";

import { fitArcs } from "./fit-arcs.ts";
import { pieceKeys } from "./piece-keys.ts";
import { buildProfileFace } from "./profile-face.ts";
import { rebindProfile } from "./rebind-profile.ts";

/** Of a square with sides of 100 km. In larger ones some searches of the library find no end. */
const LARGEST_AREA = 1e16;

export interface ProfileSegment {
  /**
   * Belongs to the face of the profile, not to the body that the face may have been copied from.
   */
  readonly edge: TopoDS_Edge;
  /** The last part of the names of faces that are swept from the edge. */
  readonly segment: string;
  /**
   * For a sketch, the point at half the edge's parameter range; for a body's face, taken from the
   * geometry of the original edge.
   */
  readonly midpoint: Vec3;
}

/** A planar face for a step to sweep, with all that names the faces of the result. */
export interface ResolvedProfile {
  readonly face: TopoDS_Face;
  /** Tells the profiles of one step apart in the names of faces. */
  readonly profileIndex: number;
  /** One for each edge of the face. */
  readonly segments: readonly ProfileSegment[];
  readonly normal: Vec3;
  /**
   * For a sketch region without an evaluated profile this is its sample point, not a computed
   * center.
   */
  readonly center: Vec3;
  /** Points around the outer loop. */
  readonly outline: readonly Vec3[];
}

type Services = Pick<KernelContext, "oc" | "resolveFace" | "edgeKeysOf" | "isFailure" | "describeError">;

/** The faces that a step sweeps; they live until the open arena scope closes. */
export const resolveProfiles = (
  context: Services,
  state: EvaluationState,
  ref: ExtrudeProfile,
): readonly ResolvedProfile[] =>
  ref.kind === "face" ? [faceProfile(context, state, ref.face)] : resolveSketchRegions(context, state, ref);

function faceProfile({ oc, resolveFace, edgeKeysOf }: Services, state: EvaluationState, ref: FaceRef): ResolvedProfile {
  const body = requireBody(state, ref.bodyId);
  const base = resolveFace(body, ref, (message) => state.warn(message));
  const { geom, topology, index } = base;
  // Only a planar face has one normal for the whole profile, so its absence serves as the test.
  if (!geom.normal) throw new FeatureError("A profile face must be planar");

  const keys = edgeKeysOf(body);
  const bounding = topology.faceEdges[index] ?? [];
  // Numbers the bounding edges by the order of their text keys and not by their index in the
  // topology, so the names hold as long as the keys do. With back|top, front|top and left|top the
  // numbers are 0, 1 and 2.
  const places = new Map(
    bounding.toSorted((a, b) => compareText(keys[a] ?? "", keys[b] ?? "")).map((edge, i) => [edge, i]),
  );
  // A copy: what is swept from the face itself would count as a part of its body.
  const copy = new oc.BRepBuilderAPI_Transform(base.face, new oc.gp_Trsf(), true, false);
  const { face, edgeOf } = fitArcs(oc, base, {
    face: oc.TopoDS.Face(copy.Shape()),
    // Leads from an edge of the body to its counterpart in the copy. Without this step the
    // segments would refer to edges that are not part of the returned face.
    edgeOf: (edge) => oc.TopoDS.Edge(copy.ModifiedShape(edge)),
  });
  const segments = bounding.flatMap((number): ProfileSegment[] => {
    const original = topology.edges[number];
    const geometry = topology.edgeGeoms[number];
    if (!original || !geometry) return [];
    // The original's midpoint is valid for the copy as well, since the copying transformation is
    // the identity.
    return [{ edge: edgeOf(original), segment: String(places.get(number)), midpoint: geometry.midpoint }];
  });
  return {
    face,
    profileIndex: 0,
    segments,
    normal: geom.normal,
    center: geom.centroid,
    outline: sampleEdges(
      oc,
      segments.map(({ edge }) => edge),
    ),
  };
}

type SketchProfileRef = Extract<ExtrudeProfile, { kind: "sketch" }>;

/** The regions that a step names, for one that makes their faces itself. */
export function resolveRegions(state: EvaluationState, { featureId, regions: wanted }: SketchProfileRef) {
  // All three maps are keyed by the id of the sketch step; if any entry is absent, the sketch
  // counts as missing. An empty list of regions is a different case with its own message.
  const feature = state.sketchFeatures.get(featureId);
  const sketch = state.sketches.get(featureId);
  const regions = state.sketchRegions.get(featureId);
  if (!feature || !sketch || !regions) throw new FeatureError(`Missing reference: sketch "${featureId}"`);
  if (regions.length === 0) throw new FeatureError(`"${feature.name}" has no closed profile`);

  // Regions whose outline was redrawn after its source have other names than those that the step knows.
  const present = sketch.redrawn && withGeometry(feature, followSources(feature, sketch).sketch);
  if (wanted) {
    // Translates the step's keys into those of the redrawn outline. If the sketch was not redrawn,
    // or no successors can be given, the keys are used as they stand and chooseRegions deals with
    // the ones that no longer match.
    const now = (present && succeedingRegions(feature, present)?.(wanted)) ?? wanted;
    return { sketch, regions: chooseRegions(now, regions, feature, state) };
  }
  // Lasting numbers are stored under region keys, so for a redrawn sketch the memory is first
  // worked out again from the present geometry.
  const { regionMemory } = present ? rememberRegions(present, feature) : feature;
  const numbers = regionNumbers(regions, regionMemory);
  // Compares the regions with the profiles of the sketch as it is stored, before it followed its
  // sources. This applies only to steps on the whole sketch; a step with a list gets exactly what
  // it names.
  const openings = present && newOpenings(sketchProfiles(feature), regions);
  const numbered = regions.map((region, place) => ({ region, profileIndex: numbers[place] ?? place }));
  // Openings are dropped after the numbering, so the rest keep their numbers: of 0, 1 and 2 with
  // the second an opening, 0 and 2 remain.
  return { sketch, regions: numbered.filter(({ region }) => !openings?.has(region)) };
}

function resolveSketchRegions(
  context: Services,
  state: EvaluationState,
  ref: SketchProfileRef,
): readonly ResolvedProfile[] {
  const { oc } = context;
  const { sketch, regions } = resolveRegions(state, ref);
  // Looks at all chosen regions together, so it has to be computed before they are handled one at
  // a time. Without ref.whole it stays undefined and each region keeps its own outline.
  const around = ref.whole && curvesAround(regions.map(({ region }) => region));
  // A curve counts as whole only if the step lists it and it is also among the curves around the
  // chosen regions.
  const isWhole = (id: string): boolean => ref.whole?.includes(id) === true && around?.has(id) === true;
  return regions.map(({ region, profileIndex }) => {
    // The minimum is a length, so its square is the smallest area. Both limits are checked before
    // any geometry is built.
    if (region.area < MIN_FEATURE_SIZE ** 2) {
      throw new FeatureError(`Sketch profile is too small (${region.area.toFixed(4)} mm²)`);
    }
    if (region.area > LARGEST_AREA) throw new FeatureError("Sketch profile is too large");
    const outline = around ? withWholeSides(region, isWhole) : region;
    // Names are looked up by the piece that buildProfileFace returns with each edge, so the names
    // and the face must come from the same outline.
    const names = pieceKeys(outline);
    return reworded(context, `Profile "${region.key}" could not be built`, () => {
      const { face, edges } = buildProfileFace(oc, sketch.frame, outline);
      // The evaluated sketch may already hold the center and the outline of this region. Where it
      // does not, they are taken from the region's sample point and from the edges just built.
      const evaluated = sketch.profiles.find(({ key }) => key === region.key);
      return {
        face,
        profileIndex,
        segments: edges.map(({ edge, piece }) => ({
          edge,
          segment: names.get(piece) ?? piece.entityId,
          midpoint: pointOnEdgeAt(oc, edge, 0.5),
        })),
        normal: sketch.frame.normal,
        center: evaluated?.center ?? planePoint(sketch.frame, ...region.sample),
        outline:
          evaluated?.outline ??
          sampleEdges(
            oc,
            edges.map(({ edge }) => edge),
          ),
      };
    });
  });
}

/** The regions with these keys; those that were redrawn are found again, and the user is told. */
function chooseRegions(
  wanted: readonly string[],
  regions: readonly SketchProfile[],
  feature: SketchFeature,
  state: Pick<EvaluationState, "warn">,
): readonly { readonly region: SketchProfile; readonly profileIndex: number }[] {
  const byKey = new Map(regions.map((region) => [region.key, region]));
  // Reserves every region that is still named exactly, wherever it stands in the list. Otherwise,
  // with c2 missing from the list c2, c1, the search for c2 could take the region of c1.
  const taken = new Set(wanted.filter((key) => byKey.has(key)));
  // True when no entry names a region any more. Deleted entries are normally skipped, but then
  // they lead to the error below instead of a step without profiles.
  const isLost = wanted.every(isDeletedRegion);
  // The index is the place in the wanted list, so a skipped entry leaves a gap and the later
  // profiles keep their numbers.
  return wanted.flatMap((key, profileIndex) => {
    if (isDeletedRegion(key) && !isLost) return [];
    const exact = byKey.get(key);
    if (exact) return { region: exact, profileIndex };
    const found = isLost ? undefined : rebindProfile(key, regions, taken, feature);
    if (!found) throw new FeatureError(`Missing reference: profile "${key}" of "${feature.name}"`);
    // Marks the region as taken before the next key is handled, so that two redrawn profiles do
    // not end up on the same one.
    taken.add(found.region.key);
    state.warn(found.message);
    return { region: found.region, profileIndex };
  });
}
