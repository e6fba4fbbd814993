import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import type { SceneDatum } from "#view/scene/scene-inputs.ts";

import { extensionRegistry } from "./extension-registry.ts";

/** Shows planes and axes that no step of the history makes. */
export interface DatumProvider {
  readonly id: string;
  datums(state: DocumentState): readonly SceneDatum[];
  subscribe?(onChange: () => void): () => void;
}

const providers = extensionRegistry<DatumProvider>("Viewport datum provider");

export const registerDatumProvider = providers.register;
export const subscribeDatumProviders = providers.subscribe;

const joined = rememberLast((...lists: readonly (readonly SceneDatum[])[]) => lists.flat());

/** The same list as long as each provider gives the same. */
export const providedDatums = (state: DocumentState): readonly SceneDatum[] =>
  joined(...providers.all().map((provider) => provider.datums(state)));
