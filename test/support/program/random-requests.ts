/** Requests as agents make them: shaped by the schemas, and mostly about what the project holds. */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";

type Ask = (method: string, params?: object) => Promise<unknown>;
type Item = Readonly<Record<string, unknown>>;

export interface ApiDescription {
  readonly $defs: Readonly<Record<string, JsonSchema>>;
  readonly featureKinds: Readonly<Record<string, { readonly params: JsonSchema }>>;
  readonly methods: Readonly<Record<string, { readonly params: JsonSchema; readonly kind: string }>>;
}

/** What the lists of the API tell of a project. */
interface Known {
  readonly bodies: readonly Item[];
  readonly faces: readonly Item[];
  readonly edges: readonly Item[];
  readonly features: readonly Item[];
  readonly sketches: readonly Item[];
  readonly parameters: readonly Item[];
  readonly assembly: Item;
  readonly studies: readonly Item[];
  readonly views: readonly Item[];
  readonly checks: readonly Item[];
  readonly meshes: readonly Item[];
}

const isItem = (value: unknown): value is Item => typeof value === "object" && value !== null;
/**
 * Anything but an array gives an empty list, and entries that aren't objects drop out, so an odd
 * answer leads to fewer choices and not to an exception.
 */
const itemsOf = (value: unknown): readonly Item[] => (Array.isArray(value) ? value.filter(isItem) : []);
const namesOf = (items: unknown, key = "id"): readonly string[] =>
  itemsOf(items).flatMap(({ [key]: name }) => (typeof name === "string" ? [name] : []));
/** Some lists come with a revision. */
const listIn = (answer: unknown, name: string): readonly Item[] =>
  itemsOf(isItem(answer) && name in answer ? answer[name] : answer);

const SELECTORS = ["+Z", "-Z", "+X", "|Z", "#Z", ">Z", "<X", "%PLANE", "%CYLINDER", "%CIRCLE", "|X and >Y and >Z"];
const NAMES = ["Part", "Deckel für Ørsted", "a", "Part", "__proto__", "x y", "1", "🔩", "Part/2", "<b>&amp;</b>"];
const FORMULAS = ["3", "2 * 4", "1.5 + 2", "8 mm", "wall * 2", "d1 / 2 + 3", "1 / 0", "("];
const ODD_NUMBERS = [0, -1, -7.5, 1e-9, 0.001, 1e7, -1e12, 359.999, Number.MAX_VALUE];
const SIZES = ["M3", "M8", "M8x1", "6x3", "G1/4"];
/**
 * Can take the place of a value at any depth, whatever its schema says.
 */
const JUNK = [null, "", "nothing", [], {}, -1, true, [[]], "__proto__"];

/** Lie in the folder of the program. */
export const FILES = ["part.stl", "part.3mf", "part.step", "part.iges", "part.dxf", "picture.png"];

/** What belongs into a text, by the end of its path; the first that fits. */
const TEXTS: readonly (readonly [path: RegExp, texts: (known: Known, sketch: Item) => readonly string[]])[] = [
  [/bodyIds?$|\.(?:add|subtract)$/iu, ({ bodies }) => namesOf(bodies)],
  [/^sketch.*\.featureId$|\.sketchIds?$/u, (_, sketch) => namesOf([sketch], "featureId")],
  [
    /^construction\.featureId$/u,
    ({ features }) => namesOf(features.filter(({ kind }) => String(kind).startsWith("construction"))),
  ],
  [/\.featureIds?$/u, ({ features }) => namesOf(features)],
  [/\.dimension$/u, (_, { dimensions }) => namesOf(dimensions, "name")],
  [/\.region/u, (_, { regions }) => namesOf(regions, "key")],
  [
    /\.(?:refs|ids|a|b|center|major|minor|anchor|curves|entityIds?|points?|axis)$/u,
    (_, { entities }) => namesOf(entities),
  ],
  [/\.parameterId$/u, ({ parameters }) => namesOf(parameters)],
  [/\.(?:jointId|gearJoints)$/u, ({ assembly }) => namesOf(assembly["joints"])],
  [/\.couplingId$/u, ({ assembly }) => namesOf(assembly["couplings"])],
  [/\.(?:component|componentId|parent|child)$/u, ({ assembly }) => namesOf(assembly["components"])],
  [/\.dof$/u, ({ assembly }) => namesOf(assembly["dofs"])],
  [/\.pose$/u, ({ assembly }) => namesOf(assembly["poses"])],
  [/\.study$/u, ({ studies }) => namesOf(studies)],
  [/\.view$/u, ({ views }) => namesOf(views)],
  [/\.checkId$/u, ({ checks }) => namesOf(checks)],
  [/\.select$/u, () => SELECTORS],
  [/expr/iu, ({ parameters }) => [...FORMULAS, ...namesOf(parameters, "name")]],
  [/\.meshId$/u, ({ meshes }) => namesOf(meshes, "meshId")],
  [/\.reliefId$/u, ({ meshes }) => namesOf(meshes, "meshId").filter((id) => id.startsWith("relief-"))],
  [/\.size$/u, () => SIZES],
  [/^import\.(?:dxf|heightmap|iges|mesh|step)\.path$/u, () => FILES],
  [/^(?:image|decal)\.insert\.path$/u, () => FILES],
  [/\.material$/u, () => ["pla", "wood-oak", "brass"]],
  [/color$/iu, () => ["#ff0000", "#12aB9f"]],
  [/^checks\.add\.kind$/u, () => ["volume", "wallThickness", "clearance", "mass"]],
  [/^parameter\..*name$/u, () => ["wall", "a", "d1", "length_2"]],
];

/** That a request has a member though it need not. */
function chanceOf(member: string): number {
  // No draw is below 0, so these two appear only where the schema requires them.
  if (member === "expectedRevision" || member === "path") return 0;
  // The caller divides by 1 + depth / 4, so 2 means certain down to depth 4, where it has become
  // 1. At depth 8 it is 2 / 3.
  if (member === "profiles" || member === "budgetMs") return 2;
  if (/^(?:edges?|distance|radius|thickness|diameter|angle|width|height|depth|size|spacing|x|y)$/u.test(member)) {
    return 0.95;
  }
  return member.endsWith("Expression") ? 0.05 : 0.25;
}

/**
 * Call look() before the requests that shall name real things: it takes the snapshot from which
 * ids, faces and steps are drawn. Without it texts come from NAMES and there are no steps to
 * imitate. Each draw goes through random() and moves the one seed on, so an additional draw
 * anywhere changes what comes after it.
 */
export class RandomRequests {
  readonly #ask: Ask;
  readonly #api: ApiDescription;
  #seed: number;
  /**
   * Undefined until the first look(), and as old as the last one: a body that was deleted since is
   * still named.
   */
  #known: Known | undefined;
  /** The one that a request is about. */
  #sketch: Item = {};

  /** The same seed makes the same requests, as long as the answers are the same. */
  constructor(ask: Ask, api: ApiDescription, seed: number) {
    this.#ask = ask;
    this.#api = api;
    this.#seed = seed;
  }

  /** From 0 to 1. */
  random(): number {
    // `| 0` keeps the seed a 32-bit integer. As the step is odd, the seed passes through all 2 **
    // 32 values before one returns.
    this.#seed = (this.#seed + 0x6d2b79f5) | 0;
    // Math.imul keeps the low 32 bits of a product, which ordinary multiplication would round away
    // beyond 2 ** 53.
    let hash = Math.imul(this.#seed ^ (this.#seed >>> 15), 1 | this.#seed);
    hash = (hash + Math.imul(hash ^ (hash >>> 7), 61 | hash)) ^ hash;
    // `>>> 0` makes the hash unsigned, so the result is at least 0 and always below 1. pick()
    // needs that to stay within its list.
    return ((hash ^ (hash >>> 14)) >>> 0) / 2 ** 32;
  }

  pick<T>(values: readonly T[]): T | undefined {
    // An empty list gives undefined, yet still uses up a draw. With three values, 0.99 * 3 = 2.97
    // gives index 2.
    return values[Math.floor(this.random() * values.length)];
  }

  /** Reads what is there now, for the requests to come. */
  async look(): Promise<void> {
    const list = async (method: string, params?: object, name = "") => listIn(await this.#ask(method, params), name);
    const bodies = await list("bodies.list");
    // Faces and edges are read for this one body only, so requests between two looks refer to
    // faces of the same body.
    const bodyId = this.pick(namesOf(bodies));
    const assembly = await this.#ask("assembly.get");
    // Assigned only after every list has answered; when one fails, the former snapshot stays.
    this.#known = {
      bodies,
      faces: bodyId === undefined ? [] : await list("faces.list", { bodyId }),
      edges: bodyId === undefined ? [] : await list("edges.list", { bodyId }),
      features: await list("features.list"),
      sketches: await list("sketches.list"),
      parameters: await list("parameters.list"),
      assembly: isItem(assembly) ? assembly : {},
      studies: await list("motion.studies.list", {}, "studies"),
      views: await list("explode.views.list", {}, "views"),
      checks: await list("checks.list", {}, "checks"),
      meshes: await list("mesh.list"),
    };
  }

  paramsOf(method: string): unknown {
    // A method that the description doesn't have gets the empty schema, which ends as a face
    // reference or an empty object.
    return this.#about(this.#api.methods[method]?.params, method);
  }

  /** Some are like one that is there. */
  newStep(kind: string): object {
    // False in half of the cases and undefined without any feature; both lead on to a step made
    // from the schema.
    const model = this.random() < 0.5 && this.pick(this.#known?.features ?? []);
    // The kind comes from the step that is imitated, so it may differ from the one asked for.
    if (model) return { kind: model["kind"], params: this.varied(model["params"]) };
    return { kind, params: this.#about(this.#api.featureKinds[kind]?.params, kind) };
  }

  /** Changes a few parameters of a step that is there. */
  changedStep(): object {
    // Without any feature the id and the kind are undefined, and the request is made all the same.
    const { id, kind, params: present } = this.pick(this.#known?.features ?? []) ?? {};
    if (this.random() < 0.5) return { featureId: id, params: this.varied(present) };
    const params = this.#about(this.#api.featureKinds[String(kind)]?.params, String(kind));
    // Keeps about four of ten top-level members, perhaps none. The check is needed since junk may
    // have come instead of a record.
    const some = Object.entries(isItem(params) ? params : {}).filter(() => this.random() < 0.4);
    return { featureId: id, params: Object.fromEntries(some) };
  }

  /** Parameters like these, with a few other numbers and choices. */
  varied(value: unknown, chance = this.pick([0, 0.05, 0.2, 0.5]) ?? 0): unknown {
    // The chance is drawn once at the top and handed down, so it holds for the whole tree. One
    // call in four draws 0 and gives an unchanged copy.
    if (Array.isArray(value)) return value.map((item) => this.varied(item, chance));
    if (isItem(value)) {
      return Object.fromEntries(
        Object.entries(value).map(([name, member]) => [name, this.#variedMember(name, member, chance)]),
      );
    }
    if (this.random() >= chance) return value;
    if (typeof value === "boolean") return !value;
    // Texts and null stay as they are, so ids and kinds still fit the step.
    if (typeof value !== "number") return value;
    if (this.random() < 0.05) return this.pick(ODD_NUMBERS);
    // 20 * 1.1 becomes 22, as rounding to thousandths removes the noise of floating point. Tiny
    // values may become 0.
    return Math.round(value * (this.pick([0.5, 0.8, 0.9, 1.1, 1.5, 2, 3, -1]) ?? 1) * 1000) / 1000;
  }

  #variedMember(name: string, value: unknown, chance: number): unknown {
    // What the program writes by itself.
    if (name === "signature" || name === "regionMemory" || name === "neighbours") return value;
    return this.varied(value, chance);
  }

  #about(schema: JsonSchema = {}, name: string): unknown {
    // One sketch is drawn for the whole request, so that its feature, entities, regions and
    // dimensions belong together.
    this.#sketch = this.pick(this.#known?.sketches ?? []) ?? {};
    return this.#value(schema, name, "", 0);
  }

  /** `owner` is the method, or the kind of record, that has the member `name`. */
  #value(schema: JsonSchema, owner: string, name: string, depth: number): unknown {
    // This is drawn for each nested value: among 50 of them, junk turns up in about 18 % of the
    // requests.
    if (this.random() < 0.004) return this.pick(JUNK);
    const { $ref, const: only, enum: values, type, properties, items = {}, minItems = 0, maxItems = 4 } = schema;
    if ($ref !== undefined) {
      const definition = $ref.slice("#/$defs/".length);
      // Faces and edges come from the snapshot, other definitions from their schema. The greater
      // depth makes optional members rarer, so schemas that contain themselves tend to end.
      return this.#reference(definition) ?? this.#value(this.#api.$defs[definition] ?? {}, owner, name, depth + 1);
    }
    if (only !== undefined) return only;
    if (values) return this.pick(values);
    // Beside `properties`, these alternatives tell which members go together, and #record deals
    // with them.
    const alternatives = properties ? undefined : this.#possible(schema.oneOf ?? schema.anyOf);
    if (alternatives) return this.#value(this.pick(alternatives) ?? {}, owner, name, depth + 1);
    switch (typeof type === "string" ? type : this.pick(type ?? [])) {
      case "object":
        return this.#record(schema, owner, depth);
      case "array": {
        // One to three entries, then the limits; the lower one wins, so a `minItems` of 5 gives 5.
        const count = Math.max(minItems, Math.min(maxItems, 1 + Math.floor(this.random() * 3)));
        const list = Array.from({ length: count }, () => this.#value(items, owner, name, depth + 1));
        // Repeated texts drop out, even below `minItems`: two draws from a single body leave one
        // id. Objects are compared by identity and stay.
        return list.filter((item, index) => typeof item !== "string" || list.indexOf(item) === index);
      }
      case "string":
        // Entries of an array carry the name of the array, so each text in `bodyIds` is found by
        // the pattern for that member.
        return this.#text(`${owner}.${name}`);
      case "boolean":
        return this.random() < 0.5;
      case "integer":
        // Draws 0 to 4 and moves it into the limits: with a minimum of 3, the draws 0 to 3 all
        // give 3.
        return Math.max(schema.minimum ?? 0, Math.min(schema.maximum ?? 99, Math.floor(this.random() * 5)));
      case "number":
        return this.#number(schema, name);
      case "null":
        return null;
      // The schema names no type. A parent or child gets the id of a component, anything else a
      // face.
      case undefined:
        if (/^(?:parent|child)$/u.test(name)) return this.#text(`${owner}.${name}`);
        return this.#reference("FaceRef") ?? {};
    }
  }

  /** Without references to datum planes and axes where there are none. */
  #possible(alternatives: readonly JsonSchema[] | undefined): readonly JsonSchema[] | undefined {
    const hasDatums = this.#known?.features.some(({ kind }) => String(kind).startsWith("construction"));
    return hasDatums ? alternatives : alternatives?.filter((one) => one.properties?.["kind"]?.const !== "construction");
  }

  #record(schema: JsonSchema, owner: string, depth: number): object {
    const { properties = {}, required = [] } = schema;
    // Some members exclude each other.
    const ways = (schema.oneOf ?? schema.anyOf ?? []).map(({ required: members = [] }) => members);
    // With the ways [a] and [b] and the first one picked, `a` is needed and `b` is left out,
    // though both are in `leftOut`: being needed is tested first.
    const needed = new Set([...required, ...(this.pick(ways) ?? [])]);
    const leftOut = new Set(ways.flat());
    const kind = properties["kind"]?.const;
    // A record with a constant kind gives its members that name as owner. Patterns such as the one
    // for `construction.featureId` depend on it.
    const ownName = typeof kind === "string" ? kind : owner;
    const members = Object.entries(properties).filter(
      ([member]) => needed.has(member) || (!leftOut.has(member) && this.random() < chanceOf(member) / (1 + depth / 4)),
    );
    return Object.fromEntries(members.map(([member, part]) => [member, this.#value(part, ownName, member, depth + 1)]));
  }

  #reference(definition: string): object | undefined {
    // Undefined sends the caller back to the schema of the definition.
    if (!/^(?:Face|Edge)(?:Input|Ref)$/u.test(definition) || !this.#known) return undefined;
    const { faces, edges, bodies } = this.#known;
    const item = this.pick(definition.startsWith("Face") ? faces : edges);
    // Otherwise, or when the body has no such item, a selector is used on any body.
    if (item && this.random() < 0.75) return { bodyId: item["bodyId"], key: item["key"] };
    return { bodyId: this.pick(namesOf(bodies)) ?? "none", select: this.pick(SELECTORS) };
  }

  #number({ minimum, exclusiveMinimum, maximum = Infinity }: JsonSchema, name: string): number {
    // These ignore the limits of the schema.
    if (this.random() < 0.03) return this.pick(ODD_NUMBERS) ?? 0;
    // An exclusive minimum of 0 gives 0.1, the smallest step of the sizes below.
    const least = minimum ?? (exclusiveMinimum === undefined ? -Infinity : exclusiveMinimum + 0.1);
    // Tenths up to 10 or up to 50: 0.37 * 100 gives 3.7.
    const size = Math.round(this.random() * (this.random() < 0.5 ? 100 : 500)) / 10;
    // Angles are multiples of 15 from 0 to 360.
    const value = /angle|twist|rotation/iu.test(name) ? Math.round(this.random() * 24) * 15 : size;
    const signed = least === -Infinity && this.random() < 0.3 ? -value : value;
    // With limits 0 and 1, a size of 3.7 is drawn again between them; without a lower limit the
    // maximum itself is taken.
    if (signed > maximum) return least === -Infinity ? maximum : least + this.random() * (maximum - least);
    return Math.max(signed, least);
  }

  #text(path: string): string {
    const [, texts] = TEXTS.find(([pattern]) => pattern.test(path)) ?? [];
    const known = texts && this.#known ? texts(this.#known, this.#sketch) : NAMES;
    // Also what comes out when the project has nothing of the wanted sort.
    return (this.random() < 0.98 ? this.pick(known) : undefined) ?? "nothing";
  }
}
