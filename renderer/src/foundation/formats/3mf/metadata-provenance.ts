/*
 * Picks author, licence and source out of a file's metadata, ignoring the case of names and taking
 * the first listed name that is present.
 */
import { buildProvenance, isHttpUrl, type Provenance } from "#foundation/model/provenance/provenance.ts";

/** None for a title alone, which nearly every file has. */
export function provenanceFromMetadata(metadata: ReadonlyMap<string, string>): Provenance | undefined {
  const texts = new Map([...metadata].map(([name, text]) => [name.toLowerCase(), text]));
  // An empty text would win over later names too; parse3mfModel leaves empty entries out, so there
  // the next name gets its turn.
  const firstOf = (...names: readonly string[]): string | undefined =>
    names.map((name) => texts.get(name)).find((text) => text !== undefined);
  const sourceUrl = firstOf("origin", "source", "sourceurl", "url", "designerurl") ?? "";
  const license = firstOf("licenseterms", "license", "licence", "copyright");
  const author = firstOf("designer", "author", "creator");
  if (author === undefined && license === undefined && !isHttpUrl(sourceUrl)) return undefined;
  return buildProvenance({ title: firstOf("title"), author, sourceUrl, license }, "file");
}
