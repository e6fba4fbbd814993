import type { FeatureParams } from "./feature-params.ts";

/** By kind: parameters of which a step heeds only the first that it has. */
const PRECEDENCE = new Map<string, readonly (readonly string[])[]>([
  ["mirror", [["axis", "plane"]]],
  ["split", [["elements", "profile", "surface", "plane"]]],
  [
    "align",
    [
      ["from", "face"],
      ["to", "target"],
    ],
  ],
  ["scale", [["factors", "factor"]]],
  ["revolve", [["helix", "angle"]]],
]);

/** Takes what the step has stored off it where it would win over what the client gives: the edit would change nothing. */
export function takeOffOverruling(kind: string, params: FeatureParams): FeatureParams {
  const isGiven = (field: string): boolean => {
    const value = params[field] ?? params[`${field}Expression`];
    return value !== undefined && !(Array.isArray(value) && value.length === 0);
  };
  const overruling = (PRECEDENCE.get(kind) ?? []).flatMap((fields) =>
    fields.slice(0, Math.max(0, fields.findIndex(isGiven))),
  );
  return { ...params, ...Object.fromEntries(overruling.map((field) => [field, undefined])) };
}
