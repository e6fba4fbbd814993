/*
 * Describes, as JSON schemas with explanatory texts, the requests that create direct edit steps
 * through the API. Each entry pairs a label and a summary with the parameters and the names of the
 * required ones, and the pieces for a face, a face list and a vector are shared between entries.
 * The module hands the record on under `api.featureKinds`, and the tests hold a request and the
 * interactive tool to the same step.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { defRef, flagSchema, listSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { FACE_TURN_LIMIT } from "#foundation/model/feature-kinds/direct-edit/move-face.ts";
import { OFFSET_FACE_MODES } from "#foundation/model/feature-kinds/direct-edit/offset-face.ts";
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

/**
 * A reference by name, so FaceInput has to be defined where the schemas are put together. The
 * tests pass it in two forms: a body id with `select`, such as "+Z", and a body id with `key`.
 */
const face = defRef("FaceInput");
/**
 * Shared by the three kinds that work on several faces at once; moveFace takes a single `face`
 * instead.
 */
const faces = listSchema(face, 1);
/**
 * Serves for displacements as well as for the point and the axis of a turn, so nothing here tells
 * a caller that an axis has a special length.
 */
const vector = defRef("Vec3");

/**
 * Shared by offsetFace and moveFace, so both treat the facets beside a flat face alike; a request
 * has to pass false to leave them behind.
 */
const withFacets: JsonSchema = {
  type: "boolean",
  default: true,
  description: "The facets that round the edges of a single flat face, as in converted meshes, move with it.",
};

/**
 * The keys are feature kinds and have to match the `kinds` of the draft tools. In offsetFace the
 * meaning of `distance` depends on `mode`: for a hole of radius 3, an offset of -1, a radius of 4
 * and a diameter of 8 all give the same hole. In moveFace `vector` is required even for a pure
 * turn, which then passes [0, 0, 0]. The limit of the angle is the constant that the turn handles
 * clamp to, so both ways in share one range.
 */
export const directEditFeatureSchemas: Readonly<Record<string, ApiFeatureKindSpec>> = {
  offsetFace: {
    label: "Offset Face",
    summary:
      'Offsets faces of one body along their normals: positive adds material, negative removes it (e.g. enlarges a hole). With one face, `mode` "radius"/"diameter" sets a cylindrical face to that size and "total" sets its distance to the parallel `opposite` face; `distance` is then that target value, re-measured on every evaluation.',
    params: objectSchema(
      {
        faces,
        distance: {
          type: "number",
          description:
            'mode "offset": signed offset (mm); "radius"/"diameter"/"total": the positive target value (mm).',
        },
        mode: { enum: OFFSET_FACE_MODES, default: "offset" },
        opposite: face,
        withFacets,
      },
      ["faces", "distance"],
    ),
  },
  deleteFace: {
    label: "Delete Face",
    summary: "Removes faces (holes, fillets, chamfers) of one body and heals it.",
    params: objectSchema({ faces }, ["faces"]),
  },
  moveEdge: {
    label: "Move Edge",
    summary:
      "Moves an edge by `vector` (world, mm). A straight edge between two planar faces: each face tilts about its far side (the boundary farthest from the edge) so that it passes through the moved edge; the part of the vector along the edge changes nothing. A circular edge between a planar face square to its axis and a round side face (cylinder or cone): the part along the axis moves the planar face, the part across it changes the edge radius (the side tilts into a cone about its far end; away from the axis grows). Any other edge (elliptic, free-form, a circle between other faces): a planar face at it takes the moved plane, a curved face bends to follow (its surface displaced by the move times a weight from 1 at the edge to 0 at its far edges, refitted and carried on; VovaroVAD OCCT build 8.0.1-ov.5+); a curved face the move only slides along keeps its surface. Moves past the far side of a face are refused.",
    params: objectSchema({ edge: defRef("EdgeInput"), vector }, ["edge", "vector"]),
  },
  moveFace: {
    label: "Move Face",
    summary:
      "Moves a planar face by `vector` (world, mm) in any direction: the part along its normal offsets it (like Offset Face), the part in its plane slides it — every planar neighbour sharing a straight edge tilts about its far side to follow. A disc that tops a boss or closes a blind hole slides the boss or hole along. `rotation` then turns the face about a line in its plane (the neighbours follow). A fillet face (a constant-radius round between two planar faces) moves and turns with the edge it rounds: the fillets come off, the sharp edge moves (each face takes the plane through it nearest to its own), the fillets go back on with their radii and keys. Any other curved face (free-form, sphere, torus, part of a round face) takes its own surface moved and turned, carried on past its edges (VovaroVAD OCCT build 8.0.1-ov.5+ for free-form faces), and the neighbours follow along their own surfaces (the zone route of Replace Face); the face keeps its key. A full round face (cylinder or cone: a hole, a boss, a countersink) moves in any direction with its whole round feature (the coaxial round faces it belongs to and their end discs): removed where it is (the neighbours heal over it) and made again at the moved place, open ends reaching the planes they came from; the moved faces keep their keys.",
    params: objectSchema(
      {
        face,
        vector,
        withHoles: {
          type: "boolean",
          default: true,
          description: "The holes in the top of a boss or the floor of a recess go along with it.",
        },
        withFacets,
        rotation: objectSchema(
          {
            point: vector,
            axis: vector,
            angle: {
              type: "number",
              minimum: -FACE_TURN_LIMIT,
              maximum: FACE_TURN_LIMIT,
              description: "Degrees, right-hand about `axis`.",
            },
          },
          ["point", "axis", "angle"],
          "Turns the face about the line through `point` (moved with the face) along `axis` (projected into the face plane).",
        ),
      },
      ["face", "vector"],
    ),
  },
  replaceFace: {
    label: "Replace Face",
    summary:
      "Extends or trims `faces` of one body until they lie on the surface of the `target` face (any body, not one of `faces`). With `follow` (the default for new steps) any face can be replaced and any face can replace it — plane, cylinder, cone, sphere, torus or free-form (a free-form target is carried on past its edges with curvature continuity on the VovaroVAD OCCT build 8.0.1-ov.5+, so it may be smaller than the face) — and the neighbours follow along their own surfaces at any angle: a planar target within 80° turns and offsets the face, otherwise the face is offset past the surface and the zone is cut there. Without `follow` (files from before Block 12) only planar faces onto planar or cylindrical targets, a cylinder by the face prism along its normal. `flip` (Redov3E Flip Alignment): the far side of a curved target. The replaced faces keep their keys.",
    params: objectSchema({ faces, target: face, flip: flagSchema, follow: { type: "boolean", default: true } }, [
      "faces",
      "target",
    ]),
  },
};
