import { registerFeatureKind } from "./document/feature-kinds.ts";
import { ALL_FEATURE_KINDS } from "./feature-kinds/all-kinds.ts";

/**
 * Fills the registries that say what a document may hold. Every thread calls it once at its start, before it reads a
 * document: registering by a call, not by importing for effect, survives bundling and hot reload.
 */
export function registerDocumentModel(): void {
  for (const kind of ALL_FEATURE_KINDS) registerFeatureKind(kind);
}
