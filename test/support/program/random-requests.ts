/** Requests as an agent might make them: shaped by the schemas, and mostly about what the project really holds. */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";

type Ask = (method: string, params?: object) => Promise<unknown>;
type Item = Readonly<Record<string, unknown>>;

interface Description {
  readonly $defs: Readonly<Record<string, JsonSchema>>;
  readonly featureKinds: Readonly<Record<string, { readonly params: JsonSchema }>>;
  readonly methods: Readonly<Record<string, { readonly params: JsonSchema }>>;
}

/** What a project holds, as the lists of the API tell it. */
interface Known {
  readonly bodies: readonly Item[];
  readonly faces: readonly Item[];
  readonly edges: readonly Item[];
  readonly features: readonly Item[];
  readonly sketches: readonly Item[];
  readonly parameters: readonly Item[];
  readonly assembly: Readonly<Record<string, readonly Item[]>>;
  readonly studies: readonly Item[];
  readonly views: readonly Item[];
  readonly checks: readonly Item[];
}
const NOTHING: Known = {
  bodies: [],
  faces: [],
  edges: [],
  features: [],
  sketches: [],
  parameters: [],
  assembly: {},
  studies: [],
  views: [],
  checks: [],
};

const isItem = (value: unknown): value is Item => typeof value === "object" && value !== null;
const itemsOf = (value: unknown): readonly Item[] => (Array.isArray(value) ? value.filter(isItem) : []);
const idsOf = (items: readonly Item[] = [], key = "id"): readonly string[] =>
  items.flatMap((item) => (typeof item[key] === "string" ? [item[key]] : []));

const SELECTORS = ["+Z", "-Z", "+X", "|Z", "#Z", ">Z", "<X", "%PLANE", "%CYLINDER", "%CIRCLE", "|X and >Y and >Z"];
const NAMES = ["Part", "Deckel für Ørsted", "a", "Part", "__proto__", "x y", "1", "🔩", "wall", "Part/2", "<b>&amp;</b>"];
const FORMULAS = ["3", "2 * 4", "1.5 + 2", "8 mm", "wall * 2", "d1 / 2 + 3", "a + 1", "1 / 0", "sqrt(-1)", "("];
const ODD_NUMBERS = [0, -1, -7.5, 1e-9, 0.001, 1e7, -1e12, 359.999, Number.MAX_VALUE];
const JUNK = [null, "", "nothing", [], {}, -1, true, [[]], "__proto__"];

/** That a request has this member though it need not. */
function chanceOf(member: string): number {
  if (member === "expectedRevision" || member === "path") return 0;
  if (member === "profiles") return 2;
  if (/^(?:edges|distance|radius|thickness|diameter|angle|width|height|depth|size|spacing|x|y|edge)$/u.test(member))
    return 0.95;
  return /expression/iu.test(member) ? 0.05 : 0.25;
}

export class RandomRequests {
  readonly #ask: Ask;
  readonly #description: Description;
  #seed: number;
  #known = NOTHING;
  /** Whose entities a request is about. */
  #sketch: Item = {};

  constructor(ask: Ask, description: Description, seed: number) {
    this.#ask = ask;
    this.#description = description;
    this.#seed = seed;
  }

  /** From 0 to 1, the same after the same seed. */
  random(): number {
    this.#seed = (this.#seed + 0x6d2b79f5) | 0;
    let hash = Math.imul(this.#seed ^ (this.#seed >>> 15), 1 | this.#seed);
    hash = (hash + Math.imul(hash ^ (hash >>> 7), 61 | hash)) ^ hash;
    return ((hash ^ (hash >>> 14)) >>> 0) / 2 ** 32;
  }

  pick<T>(values: readonly [T, ...T[]]): T;
  pick<T>(values: readonly T[]): T | undefined;
  pick<T>(values: readonly T[]): T | undefined {
    return values[Math.floor(this.random() * values.length)];
  }

  /** Looks round in the project, so that the next requests are about what is there now. */
  async look(): Promise<void> {
    const list = async (method: string, params?: object) => itemsOf(await this.#ask(method, params));
    const bodies = await list("bodies.list");
    const bodyId = this.pick(idsOf(bodies));
    const assembly = await this.#ask("assembly.get");
    this.#known = {
      bodies,
      faces: bodyId === undefined ? [] : await list("faces.list", { bodyId }),
      edges: bodyId === undefined ? [] : await list("edges.list", { bodyId }),
      features: await list("features.list"),
      sketches: await list("sketches.list"),
      parameters: await list("parameters.list"),
      assembly: isItem(assembly)
        ? Object.fromEntries(Object.entries(assembly).map(([name, items]) => [name, itemsOf(items)]))
        : {},
      studies: await list("motion.studies.list"),
      views: await list("explode.views.list"),
      checks: await list("checks.list"),
    };
  }

  /** Parameters of the method; `kind` is that of a step. */
  paramsOf(method: string, kind?: string): unknown {
    this.#sketch = this.pick(this.#known.sketches) ?? {};
    if (kind === undefined) return this.#value(this.#description.methods[method]?.params ?? {}, method, method, 0);
    const params = this.#value(this.#description.featureKinds[kind]?.params ?? {}, kind, kind, 0);
    return { kind, params };
  }

  /** Of a step that is there, and with parameters of its kind. */
  edit(): unknown {
    const feature = this.pick(this.#known.features);
    if (!feature || typeof feature["kind"] !== "string") return {};
    const { params = {} } = this.#description.featureKinds[feature["kind"]] ?? {};
    this.#sketch = this.pick(this.#known.sketches) ?? {};
    const all = this.#value(params, "feature.edit", "feature.edit", 0);
    const some = Object.entries(isItem(all) ? all : {}).filter(() => this.random() < 0.4);
    return { featureId: feature["id"], params: Object.fromEntries(some) };
  }

  #value(schema: JsonSchema, name: string, of: string, depth: number): unknown {
    if (this.random() < 0.004) return this.pick(JUNK);
    const { $ref, const: only, enum: values, type, properties = {}, items, required = [], minItems = 0 } = schema;
    const alternatives = Object.keys(properties).length > 0 ? undefined : (schema.oneOf ?? schema.anyOf);
    if ($ref !== undefined) {
      const def = $ref.slice("#/$defs/".length);
      const known = this.#reference(def);
      return known ?? this.#value(this.#description.$defs[def] ?? {}, name, of, depth + 1);
    }
    if (only !== undefined) return only;
    if (values) return this.pick(values);
    if (alternatives) return this.#value(this.pick(alternatives) ?? {}, name, of, depth + 1);
    switch (Array.isArray(type) ? this.pick(type) : type) {
      case "object": {
        const kind = properties["kind"]?.const;
        const about = typeof kind === "string" ? kind : of;
        const wanted = Object.entries(properties).filter(
          ([member]) => required.includes(member) || this.random() < chanceOf(member) / (1 + depth / 4),
        );
        return Object.fromEntries(wanted.map(([member, value]) => [member, this.#value(value, member, about, depth + 1)]));
      }
      case "array": {
        const count = Math.max(minItems, Math.min(schema.maxItems ?? 4, Math.floor(this.random() * 3) + 1));
        return Array.from({ length: count }, () => this.#value(items ?? {}, name, of, depth + 1));
      }
      case "string":
        return this.#text(name, of);
      case "boolean":
        return this.random() < 0.5;
      case "integer":
        return Math.min(schema.maximum ?? 99, Math.max(schema.minimum ?? 0, Math.floor(this.random() * 5)));
      case "number":
        return this.#number(schema, name);
      case "null":
        return null;
      default:
        return {};
    }
  }

  #reference(def: string): unknown {
    const { faces, edges, bodies } = this.#known;
    const bodyId = this.pick(idsOf(bodies));
    if (def === "FaceInput" || def === "FaceRef" || def === "EdgeInput" || def === "EdgeRef") {
      const item = this.pick(def.startsWith("Face") ? faces : edges);
      if (item && this.random() < 0.75) return { bodyId: item["bodyId"], key: item["key"] };
      return { bodyId: bodyId ?? "body:none", select: this.pick(SELECTORS) };
    }
    return undefined;
  }

  #number({ minimum, exclusiveMinimum, maximum }: JsonSchema, name: string): number {
    if (this.random() < 0.03) return this.pick(ODD_NUMBERS) ?? 0;
    let value = Math.round(this.random() * (this.random() < 0.5 ? 10 : 50) * 10) / 10;
    if (/angle|twist|rotation/iu.test(name)) value = Math.round(this.random() * 24) * 15;
    const mayBeNegative = minimum === undefined && exclusiveMinimum === undefined;
    if (mayBeNegative && this.random() < 0.3) value = -value;
    const least = minimum ?? (exclusiveMinimum === undefined ? undefined : exclusiveMinimum + 0.1);
    if (maximum !== undefined && value > maximum) value = (least ?? 0) + this.random() * (maximum - (least ?? 0));
    return least === undefined ? value : Math.max(value, least);
  }

  #text(name: string, of: string): string {
    const { bodies, features, parameters, assembly, studies, views, checks } = this.#known;
    const ofSketch = (key: string, id = "id") => idsOf(itemsOf(this.#sketch[key]), id);
    const known = ((): readonly string[] => {
      if (/bodyIds?$/iu.test(name) || name === "add" || name === "subtract") return idsOf(bodies);
      if (/^sketch/u.test(of) && name === "featureId") return idsOf([this.#sketch], "featureId");
      if (of === "construction") return idsOf(features.filter(({ kind }) => String(kind).startsWith("construction")));
      if (name === "sketchIds" || name === "sketchId") return idsOf([this.#sketch], "featureId");
      if (name === "featureId" || name === "featureIds") return idsOf(features);
      if (name === "dimension") return ofSketch("dimensions", "name");
      if (/^region/u.test(name)) return ofSketch("regions", "key");
      if (/^(?:refs|ids|a|b|center|major|minor|anchor|curves|entityIds?|start|end|points?|axis)$/u.test(name))
        return ofSketch("entities");
      if (name === "parameterId") return idsOf(parameters);
      if (name === "jointId" || name === "gearJoints") return idsOf(assembly["joints"]);
      if (name === "couplingId") return idsOf(assembly["couplings"]);
      if (name === "componentId" || name === "parent" || name === "child" || name === "component")
        return idsOf(assembly["components"]);
      if (name === "dof") return idsOf(assembly["dofs"]);
      if (name === "pose") return idsOf(assembly["poses"]);
      if (name === "study") return idsOf(studies);
      if (name === "view") return idsOf(views);
      if (name === "checkId") return idsOf(checks);
      if (name === "select") return SELECTORS;
      if (/expr/iu.test(name)) return [...FORMULAS, ...idsOf(parameters, "name")];
      if (name === "material") return ["pla", "wood-oak", "brass"];
      if (/color/iu.test(name)) return ["#ff0000", "#12aB9f"];
      if (name === "kind" && of === "checks.add") return ["volume", "wallThickness", "clearance", "bounds", "mass"];
      if (name === "name" && of === "parameter.create") return ["wall", "a", "b", "d1", "length_2"];
      return NAMES;
    })();
    return (this.random() < 0.98 ? this.pick(known) : undefined) ?? "nothing";
  }
}
