/*
 * Brings the parameters of a step into the form that the step stores: references are resolved and
 * neutral values taken off. The kind picks one composed rule, which walks the parameters member by
 * member and leaves alone those that it doesn't name; a kind without a rule has its references
 * looked for throughout. Where `inTurn` joins two rules, the second reads what the first has
 * resolved, so their order matters: `standing` and `withAlignedBody` rely on it for the body ids.
 * A value taken off stays at the top level as a member that is undefined, while `part` removes it
 * within nested records.
 */
import { isRecord, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";
import { PLACED_MAKER_KINDS } from "#foundation/model/feature-kinds/maker/maker-kinds.ts";

import { resolveReferencesDeep, type ReferenceScope } from "../references/resolve-reference.ts";
import { presentPoint } from "../references/shown-model.ts";

import type { FeatureParams } from "./feature-params.ts";
import {
  axis,
  byKind,
  each,
  edge,
  edges,
  face,
  faces,
  inTurn,
  material,
  members,
  meshDatum,
  part,
  path,
  plane,
  point,
  profile,
  unless,
  unlessEmpty,
  unlessIs,
  type ReferenceRule,
} from "./reference-rules.ts";

/**
 * Shared by both readings of a datum definition. Only `a` and `b` need a choice, as the same two
 * names hold points in one kind and planes in the others.
 */
const datumMembers = { base: plane, axis, face, edge, points: each(point) };
const betweenPoints = members({ ...datumMembers, a: point, b: point });
const betweenPlanes = members({ ...datumMembers, a: plane, b: plane });

/**
 * The mesh kinds are resolved as whole records first. What comes out still passes through the
 * member rules, which skip members that are undefined, so a definition needs only those of its own
 * kind.
 */
const datum = members({
  flip: unlessIs(false),
  definition: inTurn(byKind({ meshFacet: meshDatum, meshCylinder: meshDatum }), (definition, scope, at) =>
    isRecord(definition) && definition.kind === "twoPoints"
      ? betweenPoints(definition, scope, at)
      : betweenPlanes(definition, scope, at),
  ),
});

/**
 * Kinds not named here pass unchanged, among them "sketch", which `ownerOf` tells apart later.
 */
const alignReference = byKind({ face: members({ face }), axis: members({ axis }), plane: members({ plane }) });

/**
 * The second and third rows of a linear pattern each carry a direction of their own; their other
 * members stay as given.
 */
const rowDirection = members({ direction: axis });

/** How a loft leaves its first or last profile. */
const loftEnd: ReferenceRule = (end) => {
  if (!isRecord(end)) return end;
  // An end with continuity "none" says the same as no end at all, whatever else it holds.
  if (end.continuity === "none") return undefined;
  // Magnitude 1 is the neutral one, so only the continuity remains of such an end; with magnitude
  // 2 the record is kept as given.
  return end.magnitude === 1 ? { continuity: end.continuity } : end;
};

/** A new part stands on its face where the client saw that. An edited one knows no later steps. */
const standing: ReferenceRule = inTurn(members({ plane }), (params, scope) => {
  // `scope.kept` is there only while a stored step is edited, and then the centre stays as given.
  // The same goes for a centre that is no point of three numbers, which leaves nothing to convert.
  if (!isRecord(params) || !isRecord(params.plane) || scope.kept || !isVec3(params.center)) return params;
  // The plane has been resolved by now, so its face carries a body id. A world plane has no face:
  // that gives undefined, and the centre stays as it is.
  const bodyId = bodyIdOf(params.plane.face);
  return bodyId === undefined ? params : { ...params, center: presentPoint(scope, bodyId, params.center) };
});

/**
 * Strict, so a text such as "0" doesn't count. For the shift of an align step, [0, 0, 0] is taken
 * off and [0, 0, 2] stays; an empty list is taken off too, since `every` holds for it.
 */
const isZero = (value: unknown): boolean => value === 0;

/** How the parameters of each kind name faces, edges, planes and axes, and which of them are left out when neutral. */
const KIND_RULES = new Map<string, ReferenceRule>(
  Object.entries({
    sketch: members({ plane }),
    extrude: members({
      profile,
      extent: byKind({
        // The rule gives undefined for the whole extent, not just for its kind: an extent by
        // distance is what a step without `extent` has.
        distance: () => undefined,
        toObject: members({ target: byKind({ face: members({ face }) }) }),
      }),
      startOffset: unlessIs(0),
      taper: unlessIs(0),
    }),
    constructionPlane: datum,
    constructionAxis: datum,
    revolve: members({ profile, axis, helix: part({ leftHanded: unlessIs(false) }) }),
    rotateAxis: members({
      axis,
      sketchIds: unlessEmpty,
      datumIds: unlessEmpty,
      faces: inTurn(faces, unlessEmpty),
      edges: inTurn(edges, unlessEmpty),
      imageIds: unlessEmpty,
      sketchRegions: unlessEmpty,
    }),
    transform: members({ bodyIds: unlessEmpty }),
    translate: members({ sketchIds: unlessEmpty }),
    sweep: members({
      profile,
      path,
      orientation: unlessIs("normal"),
      twist: unlessIs(0),
      scale: unlessIs(1),
      profilePosition: unlessIs("auto"),
    }),
    loft: members({
      profiles: each(profile),
      guides: each(path),
      start: loftEnd,
      end: loftEnd,
      periodic: unlessIs(false),
    }),
    mirror: members({ plane, axis, faces: each(face) }),
    split: members({
      plane,
      profile,
      surface: face,
      bodyIds: unlessEmpty,
      keepOriginal: unlessIs(false),
      elements: inTurn(
        each(
          byKind({
            plane: members({ plane }),
            image: members({ plane }),
            profile: members({ profile }),
            face: members({ face }),
            edges: members({ edges }),
          }),
        ),
        unlessEmpty,
      ),
    }),
    pattern: members({
      pattern: byKind({
        linear: part({
          direction: axis,
          second: rowDirection,
          third: rowDirection,
          spacingMode: unlessIs("spacing"),
        }),
        circular: part({ axis, angleMode: unlessIs("total"), uniform: unlessIs(false) }),
      }),
    }),
    referenceImage: members({ plane }),
    align: inTurn(
      members({
        face,
        target: face,
        from: alignReference,
        to: alignReference,
        bodyIds: unlessEmpty,
        sketchIds: unlessEmpty,
        turn: unlessIs(0),
        shift: unless((shift) => Array.isArray(shift) && shift.every(isZero)),
      }),
      withAlignedBody,
    ),
    offsetFace: members({ opposite: face, faces, mode: unlessIs("offset") }),
    deleteFace: members({ faces }),
    fillet: members({
      edges,
      rules: each(members({ face })),
      sizeMode: unlessIs("radius"),
      continuity: unlessIs("g1"),
      corner: unlessIs("rollingBall"),
      overflow: unlessIs("auto"),
    }),
    chamfer: members({ edges, rules: each(members({ face })), mode: unlessIs("equal"), flip: unlessIs(false) }),
    shell: members({
      faces,
      faceThickness: each(members({ face })),
      direction: unlessIs("inside"),
      clearance: unlessIs(0),
    }),
    boolean: members({ keepTools: unlessIs(false), keepTarget: unlessIs(false) }),
    hole: members({ face, profile }),
    emboss: members({ face, profile, rotation: unlessIs(0), shift: unlessIs(0) }),
    decal: members({ face }),
    projectEdges: members({ faces, source: path }),
    draft: members({ faces, neutral: plane }),
    primitive: inTurn(standing, members({ flip: unlessIs(false) })),
    moveEdge: members({ edge }),
    moveFace: members({ face }),
    replaceFace: members({ target: face, faces, flip: unlessIs(false), follow: unlessIs(false) }),
    thicken: members({ source: byKind({ faces: members({ faces }), profile: members({ profile }) }) }),
    setAppearance: members({ material, faces: each(members({ face, material })) }),
    thread: members({ face }),
    screwOn: members({ face, target: face }),
    ...Object.fromEntries(PLACED_MAKER_KINDS.map(({ kind }) => [kind, standing])),
  }),
);

/** The parameters with every face, edge, plane and axis as the step stores it. */
export function resolveFeatureReferences(kind: string, params: FeatureParams, scope: ReferenceScope): FeatureParams {
  // A Map, unlike a plain object, finds nothing for inherited names such as "constructor", so
  // these take the general way too.
  const resolve = KIND_RULES.get(kind) ?? resolveReferencesDeep;
  // The rules extend this path on their way down, so that an error can name the spot, such as
  // params.faces[2].
  const resolved = resolve(params, scope, "params");
  return isRecord(resolved) ? resolved : params;
}

/** Names the body that the step moves, where what is aligned tells it; "" when that is a sketch. */
function withAlignedBody(params: unknown): unknown {
  // Runs after the members are resolved, so the ids read below come from resolved references. A
  // body that is already named stays, even when the name is "".
  if (!isRecord(params) || params.bodyId !== undefined) return params;
  const bodyId = params.face === undefined ? ownerOf(params.from) : bodyIdOf(params.face);
  // Compared with undefined and not tested for truth, because "" is an answer as well and has to
  // be stored.
  return bodyId === undefined ? params : { ...params, bodyId };
}

/**
 * Gives three sorts of answer: a body id, "" for a sketch, and undefined when the reference
 * doesn't tell. A sketch can be named directly or through one of its lines used as an axis.
 */
function ownerOf(reference: unknown): string | undefined {
  if (!isRecord(reference)) return undefined;
  if (reference.kind === "sketch") return "";
  if (reference.kind === "face") return bodyIdOf(reference.face);
  // A reference to a plane ends here, as it has no axis to ask.
  if (!isRecord(reference.axis)) return undefined;
  // An axis that is neither a sketch line nor an edge has no `edge`, which gives undefined.
  return reference.axis.kind === "sketchLine" ? "" : bodyIdOf(reference.axis.edge);
}

/**
 * As a const below its users this can be read only once the module has loaded, which holds because
 * rules run later. `withAlignedBody` is put into KIND_RULES during loading, so it has to stay a
 * hoisted function declaration.
 */
const bodyIdOf = (reference: unknown): string | undefined =>
  isRecord(reference) && isString(reference.bodyId) ? reference.bodyId : undefined;
