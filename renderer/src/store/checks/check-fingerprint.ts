import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

import type { CheckKind, CheckParams, CheckRunContext } from "./check-kinds.ts";

interface BodyFingerprints {
  readonly byId: ReadonlyMap<string, string>;
  readonly all: string;
}

/** By the list, since hundreds of checks of one evaluation ask for them. */
const fingerprints = new WeakMap<readonly ResultBody[], BodyFingerprints>();

function fingerprintsOf(bodies: readonly ResultBody[]): BodyFingerprints {
  const known = fingerprints.get(bodies);
  if (known) return known;
  const byId = new Map(bodies.map((body) => [body.id, fingerprintOf(body)]));
  const all = [...byId].map(([id, text]) => `${id}=${text}`).join(";");
  const made = { byId, all };
  fingerprints.set(bodies, made);
  return made;
}

/** One `meshId` means one geometry, whichever kernel computed it. */
const fingerprintOf = ({ meshId, volume, min, max, faces }: ResultBody): string =>
  meshId ?? `${volume.toPrecision(12)}/${min.join(",")}/${max.join(",")}/${faces.length}`;

/** Stays the same for as long as the check would give the same result. */
export function checkFingerprint(
  { kind, dependsOn, fingerprint }: CheckKind,
  params: CheckParams,
  context: CheckRunContext,
): string {
  const { byId, all } = fingerprintsOf(context.evaluation.bodies);
  const bodies =
    dependsOn(params)
      ?.map((id) => `${id}=${byId.get(id) ?? "-"}`)
      .join(";") ?? all;
  return `${kind}|${JSON.stringify(params)}|${bodies}|${fingerprint?.(params, context) ?? ""}`;
}
