/*
 * Declares the tools that an agent is offered, as plain data: a name, a text that tells the agent
 * when and how to use the tool, and a schema of its arguments. Nothing is executed here. The array
 * is what a "tools/list" request gets back, so each wording and bound in it reaches the agent as
 * written. Several descriptions refer to one another, such as orvk_call, which sends the agent to
 * orvk_methods for parameters, so a change to one tool can make the text of another untrue.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { described, nonEmptyStringSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";

/**
 * Kept as a constant tuple so that the type below can be derived from it. A new tool needs its
 * name here and an entry in assistantTools; the compiler refuses an entry with an unlisted name,
 * but doesn't notice a name that has no entry. The names also occur in running text, in the
 * descriptions and in the sentence that withSkillRequest adds to a prompt, where a rename isn't
 * followed.
 */
export const TOOL_NAMES = [
  "orvk_call",
  "orvk_methods",
  "view_render",
  "view_inspect",
  "user_pick",
  "skills_list",
  "skills_read",
] as const;
/**
 * Indexing the tuple type by number gives the union of its literal names, so the list and the type
 * can't drift apart.
 */
export type ToolName = (typeof TOOL_NAMES)[number];

/**
 * The fields have the shape in which the tools are handed to the agent, without any conversion in
 * between. What a tool does is decided elsewhere by its name, so the entry holds no function.
 */
interface ToolDefinition {
  /**
   * Limited to the listed names, so a misspelt one in assistantTools fails to compile.
   */
  readonly name: ToolName;
  /** The agent reads it to choose its tools. */
  readonly description: string;
  /**
   * Most tools spell out their properties and name the required ones. The view tools give just an
   * object with a description, which lists the parameters in words; for view_render it also points
   * to orvk_methods for the full schema, which keeps the tool list short.
   */
  readonly inputSchema: JsonSchema;
}

/**
 * Shared by the min and max of user_pick. Both default to 1, so a request that leaves them out
 * stands for a pick of exactly one item.
 */
const countSchema: JsonSchema = { type: "integer", minimum: 1, maximum: 50, default: 1 };

/** All that an agent can reach: the open project, and the user. */
export const assistantTools: readonly ToolDefinition[] = [
  {
    name: "orvk_call",
    description: [
      'Calls one method of the agent API ("orvk.agent-api@1") on the open project.',
      "Queries: document.get, features.list, bodies.list, select.query (finds faces, edges and bodies by what they are: plane, cylinder, radius, direction, position, name), faces.list, edges.list, print.analyze, measure.* with measure.clearance, checks.run, parameters.sweep, commands.adaptive (what the app suggests for a selection).",
      "Modelling: feature.create, feature.edit, feature.delete (kinds include replaceFace and align), body.copyUnlinked, sketch.*, parameter.*, checks.add, checks.update, checks.remove; transaction.* stages several writes; history.undo, history.redo.",
      "Units are millimetres, Z is up. Every write is one editable History step; the whole turn is one undo step for the user.",
      "Returns the method's result as JSON, or an error {code, message, hint, details}. Look parameters up with orvk_methods first.",
    ].join("\n"),
    inputSchema: objectSchema(
      {
        method: described(nonEmptyStringSchema, 'The method, e.g. "feature.create".'),
        params: { type: "object", description: "The method's parameters, see orvk_methods." },
      },
      ["method"],
    ),
  },
  {
    name: "orvk_methods",
    description:
      "Looks the agent API up. Without arguments: a compact index of all methods. {method}: the parameters and the result of one method. {kind}: the parameters of a feature kind for feature.create. {def}: one shared schema definition.",
    inputSchema: objectSchema({ method: nonEmptyStringSchema, kind: nonEmptyStringSchema, def: nonEmptyStringSchema }),
  },
  {
    name: "view_render",
    description: [
      "Renders the model to an image that you can look at (by default iso, orthographic, shaded with edges, 768 × 576). Use it after building, to check shape, openings and placement; isolate, highlight or section to look closer.",
      'overlay ["printFindings"] colours printability problems. annotate "faces", "edges" or "bodies" numbers what is visible, and the result maps each number to its reference.',
      "It has a camera of its own and never moves or depends on the user's view, unless userView is true.",
    ].join("\n"),
    inputSchema: {
      type: "object",
      description:
        'The parameters of view.render: view (a name or {azimuth, elevation}), projection, width, height, bodyIds, highlight {bodyIds, faces, edges, featureIds}, tint, section {axis, offset, flip}, displayMode, overlay, annotate, background, userView. Full schema: orvk_methods {"method": "view.render"}.',
    },
  },
  {
    name: "view_inspect",
    description:
      'Looks at the part from several standard views at once (by default iso, front, top and right), with a JSON manifest of the bodies (bounding boxes, volumes, validity) and the errors of steps. overlay ["printFindings"] adds the printability findings.',
    inputSchema: {
      type: "object",
      description:
        "The parameters of view.inspect, all optional: views, size, bodyIds, section, displayMode, overlay, printSettings, background.",
    },
  },
  {
    name: "user_pick",
    description: [
      "Asks the user to point at something. A last resort for a real ambiguity, after select.query and annotated renders.",
      "Pass the 2 to 8 candidates that you narrowed it down to: the view labels them A, B, C for the user to tap. Without candidates the user selects in the view and confirms.",
      "Returns {picked: true, choice?, items: [{kind, bodyId?, key?, featureId?, name}]} (faces and edges as {bodyId, key}, which references take) or {picked: false, reason}. Waits up to 5 minutes. Only in the app.",
    ].join("\n"),
    inputSchema: objectSchema(
      {
        prompt: described(nonEmptyStringSchema, "What to pick, shown to the user; up to 200 characters."),
        kinds: {
          type: "array",
          minItems: 1,
          items: { enum: ["body", "face", "edge", "sketchProfile", "feature"] },
          description: "By default any.",
        },
        min: countSchema,
        max: countSchema,
        candidates: {
          type: "array",
          minItems: 2,
          maxItems: 8,
          items: objectSchema({
            bodyId: nonEmptyStringSchema,
            key: nonEmptyStringSchema,
            featureId: nonEmptyStringSchema,
            note: { type: "string", description: "A short label, shown with the letter." },
          }),
        },
      },
      ["prompt"],
    ),
  },
  {
    name: "skills_list",
    description:
      'Lists the assistant\'s skills, which are workflows with acceptance rules: built-in ones such as "printable-part", "fix-printability", "parametric-part", "remix-part" and "api-quickstart", and the project\'s own. {query} filters.',
    inputSchema: objectSchema({ query: { type: "string" }, cursor: { type: "integer", minimum: 0 } }),
  },
  {
    name: "skills_read",
    description: "Reads one skill by its id, up to 16 KiB at once; a longer one goes on with offset = nextOffset.",
    inputSchema: objectSchema(
      {
        id: nonEmptyStringSchema,
        offset: { type: "integer", minimum: 0 },
        maxChars: { type: "integer", minimum: 256, maximum: 16_384 },
      },
      ["id"],
    ),
  },
];
