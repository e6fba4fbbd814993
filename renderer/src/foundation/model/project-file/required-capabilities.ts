/*
 * Works out which format capabilities a project depends on when it is written, and tests that list
 * when a file is read. On writing, ids gathered from the steps by `capabilitiesUsedBy` join those
 * of the extension fields, and `requiredCapabilities` turns them into entries of id and label. On
 * reading, `checkRequiredCapabilities` compares the entries with the registered capabilities and
 * returns its finding as a value, so the caller decides how to refuse the file.
 */
import { joinWithAnd } from "#foundation/basics/text/join-with-and.ts";
import { isRecord } from "#foundation/basics/values/value-tests.ts";

import { getFeatureKind } from "../document/feature-kinds.ts";
import { getFormatCapability } from "../document/format-capabilities.ts";
import type { FeatureRecord, RequiredCapability } from "../document/project-document.ts";

/** Ids of the format capabilities that the steps use, suppressed steps included. */
export function capabilitiesUsedBy(features: readonly FeatureRecord[]): ReadonlySet<string> {
  const used = new Set<string>();
  for (const feature of features) {
    for (const capability of getFeatureKind(feature.kind)?.formatCapabilities ?? []) {
      // The set is asked first, so `usedBy` no longer runs for a capability once one step is known
      // to use it.
      if (!used.has(capability.id) && capability.usedBy(feature)) used.add(capability.id);
    }
  }
  return used;
}

/** What a file lists in `requires`: sorted, so that the same document always gives the same text. */
export function requiredCapabilities(ids: Iterable<string>): readonly RequiredCapability[] | undefined {
  const required = [...new Set(ids)].toSorted().map((id) => {
    const capability = getFormatCapability(id);
    if (!capability) throw new Error(`Format capability "${id}" is not registered`);
    return { id, label: capability.label };
  });
  // An empty list becomes undefined, which `JSON.stringify` leaves out; a file without `requires`
  // then passes the check on reading.
  return required.length > 0 ? required : undefined;
}

export type CapabilityCheck =
  | { readonly kind: "ok" }
  | { readonly kind: "malformed"; readonly message: string }
  | { readonly kind: "unknown"; readonly message: string };

/** Tests a file's `requires` against the capabilities of this program. */
export function checkRequiredCapabilities(requires: unknown): CapabilityCheck {
  if (requires === undefined) return { kind: "ok" };
  if (!Array.isArray(requires)) return { kind: "malformed", message: "expected an array" };
  const missing: string[] = [];
  for (const [index, entry] of requires.entries()) {
    const malformed = (message: string): CapabilityCheck => ({
      kind: "malformed",
      message: `entry ${index}: ${message}`,
    });
    if (!isRecord(entry)) return malformed("expected an object");
    const { id, label = "" } = entry;
    if (typeof id !== "string" || id === "") return malformed('expected a non-empty "id"');
    if (typeof label !== "string") return malformed('expected a string "label"');
    // Unknown entries are collected so that the message names them all, and a malformed entry
    // further on still takes precedence. The label comes from the file because this program has
    // none for an unknown id; a blank one gives way to the id.
    if (!getFormatCapability(id)) missing.push(label.trim() || id);
  }
  if (missing.length === 0) return { kind: "ok" };
  const message = `This project needs a newer VovaroVAD Korvath: it uses ${joinWithAnd(missing)}. Update the app to open it.`;
  return { kind: "unknown", message };
}
