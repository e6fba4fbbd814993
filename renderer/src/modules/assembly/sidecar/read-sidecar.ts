/*
 * Checks the outer shape of a sidecar and splits it into mates, couplings and poses for the
 * import. A wrong schema or a missing kinematics block refuses the whole file, while entries
 * inside are left for later. `textOf` and `rangeOf` are the lenient readers used there: they
 * answer with a text or undefined and don't refuse.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { fieldsOf, recordsIn } from "#foundation/basics/values/fields-of.ts";
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import type { Range } from "#foundation/model/assembly/assembly-document.ts";
import { refuseEdit } from "#foundation/model/assembly/edit-error.ts";

import { SIDECAR_SCHEMA_VERSION } from "./sidecar-names.ts";

export type Fields = Readonly<Record<string, unknown>>;

/** A sidecar of the right schema. What its entries hold is not checked yet: the import takes what it can. */
export interface ReadSidecar {
  readonly mates: readonly Fields[];
  readonly couplings: readonly Fields[];
  readonly poses: Fields;
  /** About the blocks that are ignored. */
  readonly notes: readonly string[];
}

export function textOf(value: unknown): string {
  if (isString(value)) return value;
  // Written as JSON, because an object such as {"toString": 1} can't be turned into a string in a
  // template.
  return value === undefined || value === null ? "" : JSON.stringify(value);
}

export function rangeOf(value: unknown): Range | undefined {
  if (!Array.isArray(value) || value.length !== 2) return undefined;
  const [low, high]: readonly unknown[] = value;
  // The bounds must differ: [5, 5] counts as no range, as does a reversed one.
  return isFiniteNumber(low) && isFiniteNumber(high) && low < high ? [low, high] : undefined;
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch (error) {
    // A syntax error becomes an `AssemblyEditError`, so that callers have one kind of refusal to
    // handle.
    return refuseEdit(errorText(error));
  }
}

/** Takes the text, or what was parsed from it. Fails with an `AssemblyEditError`. */
export function readSidecar(source: unknown): ReadSidecar {
  const file = isString(source) ? parsed(source) : source;
  if (!isRecord(file)) refuseEdit("A text-to-cad sidecar is a JSON object");
  const { schemaVersion, kinematics } = file;
  // Compared strictly, so the text "9" is refused although the message shows it like the number.
  if (schemaVersion !== SIDECAR_SCHEMA_VERSION) {
    const found = textOf(schemaVersion ?? "none");
    refuseEdit(`Unsupported sidecar schema ${found}: this build reads schema ${SIDECAR_SCHEMA_VERSION}`);
  }
  if (!isRecord(kinematics)) refuseEdit("The sidecar has no kinematics block");
  return {
    mates: recordsIn(kinematics.mates),
    couplings: recordsIn(kinematics.couplings),
    poses: fieldsOf(kinematics.poses),
    notes: [
      ...("animation" in file ? ["animation: not imported (executable)"] : []),
      ...("appearance" in file ? ["appearance: not imported"] : []),
    ],
  };
}
