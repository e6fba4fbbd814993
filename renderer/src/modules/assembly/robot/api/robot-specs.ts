/*
 * Describes the robot methods to API callers: what they do, which parameters they take and what
 * comes back. ROBOT_METHODS pairs each entry with its handler under the same name, so a renamed
 * key has to change in both places. The texts are the contract a caller reads, and nothing here
 * computes or applies a default. A change to the summary of an export or to its fallbacks
 * therefore needs the matching words changed here by hand.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import {
  nonEmptyStringSchema as text,
  numberSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";
import { QUERY } from "#store/api/method-kinds.ts";

/**
 * Shared by both exports; the URDF one adds its SRDF, package name and collision parameters on
 * top. A parameter added here appears in both descriptions at once, but takes effect only when the
 * handler reads it, most of them in packageOptions. The defaults named in the descriptions are
 * plain prose: stl, for instance, is really chosen there, when meshFormat is neither dae nor glb.
 */
const EXPORT_PARAMS: Readonly<Record<string, JsonSchema>> = {
  name: { ...text, description: "Robot/model name (default: the project name), sanitised to [A-Za-z0-9_]." },
  meshFormat: {
    enum: ["stl", "dae", "glb"],
    description: "Link mesh files (default stl), metres, in the link frame.",
  },
  resolution: {
    enum: ["current", "coarse", "standard", "fine"],
    description: "Mesh resolution (default current: the display mesh).",
  },
  visibleOnly: { type: "boolean", description: "Leave hidden bodies out." },
  effort: {
    ...numberSchema,
    description: "Actuator effort limit written on every movable joint (N·m or N; default 1 — a placeholder).",
  },
  velocity: { ...numberSchema, description: "Velocity limit (rad/s or m/s; default 1 — a placeholder)." },
  unlimitedTravel: {
    ...numberSchema,
    description: "mm each way for sliders (and unlimited screws) without limits; without it such joints are refused.",
  },
  path: {
    ...text,
    description:
      "Headless: a folder (the package files are written into it) or a .zip file. App: absent — the ZIP comes back inline.",
  },
};

/**
 * The satisfies clause checks every entry against ApiMethodSpec yet keeps the exact keys, so that
 * looking up a misspelled method name fails to compile. The bounds for randomSamples and budgetMs
 * are stated in these schemas, while packageOptions passes on whatever finite number it gets. Only
 * format and text are required for validation; that srdf also needs the urdf parameter is not
 * expressed in the schema, and the handler answers its absence with an error.
 */
export const ROBOT_METHOD_SPECS = {
  "export.urdf": {
    ...QUERY,
    summary:
      "The assembly as a URDF package for ROS/MoveIt/simulators: one link per component (mass and inertia from the bodies and their material density), joints from the assembly joints with their live axes and limits (revolute → revolute/continuous, slider → prismatic, cylindrical → prismatic + revolute through a helper link, screw → revolute + a prismatic advance that <mimic>s it, couplings → <mimic>), link meshes, and an SRDF (planning groups per chain, saved poses as group states, disabled collision pairs: Adjacent, Default = touching at rest, Never = clear at every sampled pose). Validated before it returns.",
    params: objectSchema({
      ...EXPORT_PARAMS,
      srdf: { type: "boolean", description: "Write the SRDF (default true)." },
      meshUri: {
        enum: ["relative", "package"],
        description: "Mesh filenames: meshes/x.stl (default) or package://<packageName>/meshes/x.stl.",
      },
      packageName: text,
      collisionSampling: { type: "boolean", description: "Sample joint poses for Never pairs (default true)." },
      randomSamples: {
        type: "integer",
        minimum: 0,
        maximum: 64,
        description: "Random poses on top of the systematic ones (default 8).",
      },
      budgetMs: {
        type: "integer",
        minimum: 0,
        description: "Kernel time for the collision pairs (default 20000).",
      },
    }),
    result:
      "{robot, rootLink, links: [{name, bodyIds, mass, com, inertia}], joints: [{name, type, parent, child, origin, axis, limits, mimic, source}], notes, validation {urdf, srdf}, disabledCollisions, collisionSampling, urdf, srdf, files: [{path, bytes}], mediaType, data | path}",
  },
  "export.sdf": {
    ...QUERY,
    summary:
      "The assembly as an SDFormat 1.10 model folder (model.sdf, model.config, meshes/) for Gazebo: links posed in the model frame with mass and inertia, revolute/continuous/prismatic/fixed joints, a screw joint as a native screw (screw_thread_pitch m/rev). Couplings are not written (no mimic before SDFormat 1.11). Validated before it returns.",
    params: objectSchema(EXPORT_PARAMS),
    result: "{model, links, joints, notes, validation {sdf}, sdf, files: [{path, bytes}], mediaType, data | path}",
  },
  "robot.validate": {
    ...QUERY,
    summary:
      "Validates robot description text with the ported text-to-cad validators: format urdf (tree, joint types, axes, limits with effort/velocity, inertials PSD + triangle inequality, mimic graph, mesh references unchecked), srdf (needs `urdf`: groups, chains, group states within limits, disabled pairs) or sdf (version, links, joints, axes, inertials, poses, frames).",
    params: objectSchema(
      {
        format: { enum: ["urdf", "srdf", "sdf"] },
        text,
        urdf: { ...text, description: "The URDF an SRDF describes (format srdf)." },
      },
      ["format", "text"],
    ),
    result: "{ok, errors: [{level, code, message, path, hint?}], warnings, summary?}",
  },
} satisfies Readonly<Record<string, ApiMethodSpec>>;
