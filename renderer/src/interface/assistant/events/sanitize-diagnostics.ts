/*
 * Makes a bounded, redacted copy of any value by one recursive walk. `sanitize` decides by type
 * and hands lists and records to their helpers, which call it again with the depth raised by one.
 * One set of objects met so far is shared by the whole walk, so it also ends on a cycle.
 */
import { isString } from "#foundation/basics/values/value-tests.ts";

import { isSecretKey, REDACTED, redactText } from "./redact-text.ts";

const MAX_DEPTH = 8;
const MAX_ENTRIES = 100;

/** A small copy of anything, without secrets, to look at when an agent misbehaves. */
export const sanitizeDiagnostics = (value: unknown): unknown => sanitize(value, 0, new Set());

function sanitize(value: unknown, depth: number, seen: Set<object>): unknown {
  if (isString(value)) return redactText(value);
  if (value === null || typeof value === "number" || typeof value === "boolean") return value;
  if (typeof value !== "object") return `[${typeof value}]`;
  // The set lasts for the whole walk: a second reference to an object gives this mark and no
  // second copy.
  if (seen.has(value)) return "[Circular]";
  if (depth >= MAX_DEPTH) return "[DepthLimit]";
  seen.add(value);
  // `Object.keys` would miss both: an error's message isn't enumerable, and its name is usually
  // inherited.
  if (value instanceof Error) return { name: redactText(value.name, 256), message: redactText(value.message) };
  if (Array.isArray(value)) return sanitizeList(value, depth, seen);
  return sanitizeRecord(value, depth, seen);
}

function sanitizeList(list: readonly unknown[], depth: number, seen: Set<object>): readonly unknown[] {
  const kept = list.slice(0, MAX_ENTRIES).map((item) => sanitize(item, depth + 1, seen));
  // A list of 130 items becomes 100 copies and "[30 items omitted]".
  return list.length > MAX_ENTRIES ? [...kept, `[${list.length - MAX_ENTRIES} items omitted]`] : kept;
}

function sanitizeRecord(record: object, depth: number, seen: Set<object>): object {
  const keys = Object.keys(record);
  const kept = keys.slice(0, MAX_ENTRIES).map((key) => {
    // Tested before the key is cut.
    if (isSecretKey(key)) return [key, REDACTED] as const;
    return [key.slice(0, 256), readMember(record, key, depth, seen)] as const;
  });
  return { ...Object.fromEntries(kept), ...(keys.length > MAX_ENTRIES && { __truncatedKeys: true }) };
}

/**
 * A getter may throw; then this one member is marked and the rest is still copied.
 */
function readMember(record: object, key: string, depth: number, seen: Set<object>): unknown {
  try {
    return sanitize(Reflect.get(record, key), depth + 1, seen);
  } catch {
    return "[Unreadable]";
  }
}
