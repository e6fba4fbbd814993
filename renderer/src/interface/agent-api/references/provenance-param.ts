import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { buildProvenance, isHttpUrl, type Provenance } from "#foundation/model/provenance/provenance.ts";

import { ApiError } from "../errors/api-error.ts";

/** The record that an import keeps of where its file came from; none when the client said nothing of use. */
export function parseProvenanceParam(value: unknown): Provenance | undefined {
  if (value === undefined || value === null) return undefined;
  if (!isRecord(value)) throw new ApiError("invalidParams", "provenance: expected an object");
  const { sourceUrl } = value;
  if (isString(sourceUrl) && sourceUrl.trim() !== "" && !isHttpUrl(sourceUrl)) {
    throw new ApiError("invalidParams", "provenance.sourceUrl: expected an http or https address");
  }
  return buildProvenance(value, "user");
}
