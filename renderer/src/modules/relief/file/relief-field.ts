/*
 * Describes how reliefs are held in a project file and checks them when such a file is read. The
 * field's `validate` goes through the records one by one and then looks for duplicate ids; the
 * first violation is reported through `context.fail` with the path of the offending value. Each
 * record is rebuilt from its checked members, so unknown keys don't get through. Heights remain
 * base64 text at this stage, and damaged log entries are dropped instead of failing the file.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { isBoolean, isFiniteNumber, isRecord, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";
import type { ProjectFileField } from "#foundation/model/document/project-file-fields.ts";
import type { ValidationContext } from "#foundation/model/document/validation-context.ts";
import { isProvenance, validateProvenance, type Provenance } from "#foundation/model/provenance/provenance.ts";
import type { MeshTranslation } from "#foundation/model/reference-mesh/reference-mesh.ts";

import type { Loops, Relief, ReliefLogEntry } from "../relief.ts";

/** A relief as project files hold it, with what belongs to its mesh. */
export interface ReliefFileRecord extends Omit<Relief, "heights" | "log"> {
  readonly id: string;
  readonly name: string;
  /** Base64. Whether it holds nx·ny numbers shows only when the relief is rebuilt. */
  readonly heights: string;
  readonly hidden?: boolean;
  readonly transform?: MeshTranslation;
  readonly provenance?: Provenance;
  readonly log?: readonly ReliefLogEntry[];
}

/**
 * Ties the "reliefs" key of the project file to its checks; the result is a list of plain records,
 * not yet live reliefs.
 */
export const RELIEFS_FIELD: ProjectFileField<readonly ReliefFileRecord[]> = {
  key: "reliefs",
  module: "relief",
  order: 120,
  validate(value, context: ValidationContext) {
    if (!Array.isArray(value)) context.fail("reliefs", "expected an array");
    const records = value.map((record, index) => validateReliefRecord(record, `reliefs[${index}]`, context));
    // A record is a twin if its id occurs at an earlier index. For the ids a, b, a, the third
    // record has index 2 but the first match is at 0, so "a" is reported.
    const twin = records.find(({ id }, index) => records.findIndex((other) => other.id === id) < index);
    if (twin) context.fail("reliefs", `duplicate relief id "${twin.id}"`);
    return records;
  },
  // A project without reliefs gets no "reliefs" entry at all.
  include: (records) => records.length > 0,
};

const isId = (value: unknown): value is string => isString(value) && value !== "";
const isList = (value: unknown): value is readonly unknown[] => Array.isArray(value);
/**
 * Fewer than three points enclose no area.
 */
const isLoop = (value: unknown): value is readonly unknown[] => isList(value) && value.length >= 3;
const isPoint = (value: unknown): value is Vec2 => isList(value) && value.length === 2 && value.every(isFiniteNumber);
/**
 * A grid needs two samples in each direction to have a cell between them.
 */
const isSampleCount = (value: unknown): value is number => Number.isInteger(value) && Number(value) >= 2;
const isColor = (value: unknown): value is string => isString(value) && /^#[0-9a-f]{6}$/iu.test(value);

/**
 * Returns a list of one or none for use with `flatMap`, which removes entries that don't fit. The
 * entry is rebuilt, so other keys it may carry are dropped.
 */
const logEntries = (entry: unknown): readonly ReliefLogEntry[] =>
  isRecord(entry) && isString(entry.op) && isString(entry.note) ? [{ op: entry.op, note: entry.note }] : [];

/**
 * Throughout, `path` names the record, such as "reliefs[2]", and each check adds the member to it,
 * which gives messages like "reliefs[2].frame.u".
 */
function validateReliefRecord(given: unknown, path: string, { fail }: ValidationContext): ReliefFileRecord {
  // Returns the value with its checked type. `fail` stands in the place of a value, so it must not
  // return; otherwise an unchecked value would be passed on.
  const checked = <Value>(value: unknown, at: string, is: (value: unknown) => value is Value, what: string): Value =>
    is(value) ? value : fail(path + at, `expected ${what}`);
  const number = (value: unknown, at: string): number => checked(value, at, isFiniteNumber, "a number");
  const translation = (value: unknown): MeshTranslation => {
    const { dx, dy, dz } = checked(value, ".transform", isRecord, "an object");
    return { dx: number(dx, ".transform.dx"), dy: number(dy, ".transform.dy"), dz: number(dz, ".transform.dz") };
  };
  // Provenance has its own validator, whose message is passed on in place of a general "expected
  // …".
  const source = (value: unknown): Provenance =>
    isProvenance(value) ? value : fail(`${path}.provenance`, validateProvenance(value) ?? "");

  const record = checked(given, "", isRecord, "an object");
  const id = checked(record.id, ".id", isId, "a non-empty string");
  const name = checked(record.name, ".name", isString, "a string");
  const axes = checked(record.frame, ".frame", isRecord, "an object");
  const axis = (key: string): Vec3 => checked(axes[key], `.frame.${key}`, isVec3, "a Vec3");
  const frame = { origin: axis("origin"), u: axis("u"), v: axis("v"), normal: axis("normal") };
  // Checked at three levels, so an error names the exact loop and point, for example
  // ".outline[0][3]".
  const outline: Loops = checked(record.outline, ".outline", isList, "an array of loops").map((loop, d) =>
    checked(loop, `.outline[${d}]`, isLoop, "a loop of 3+ points").map((point, m) =>
      checked(point, `.outline[${d}][${m}]`, isPoint, "[u, v]"),
    ),
  );
  const [base, px] = [number(record.base, ".base"), number(record.px, ".px")];
  const [u0, v0] = [number(record.u0, ".u0"), number(record.v0, ".v0")];
  const nx = checked(record.nx, ".nx", isSampleCount, "an integer ≥ 2");
  const ny = checked(record.ny, ".ny", isSampleCount, "an integer ≥ 2");
  // A finite number may still be 0 or negative, which makes no sense as the distance between
  // samples.
  if (px <= 0) fail(`${path}.px`, "expected a positive number");
  const heights = checked(record.heights, ".heights", isString, "a base64 string");
  const { color, hidden, transform, provenance } = record;
  // A missing or malformed log counts as an empty one, as a relief can be rebuilt without it.
  const log = isList(record.log) ? record.log.flatMap(logEntries) : [];
  // Absent members are left out instead of being set to undefined. The test is for undefined only,
  // so `hidden: false` is kept and a null is checked and fails. An empty log is left out as well.
  const optional = {
    ...(color !== undefined && { color: checked(color, ".color", isColor, 'a "#RRGGBB" string') }),
    ...(hidden !== undefined && { hidden: checked(hidden, ".hidden", isBoolean, "a boolean") }),
    ...(transform !== undefined && { transform: translation(transform) }),
    ...(provenance !== undefined && { provenance: source(provenance) }),
    ...(log.length > 0 && { log }),
  };
  return { id, name, frame, outline, base, px, nx, ny, u0, v0, heights, ...optional };
}
