/*
 * Lets modules mark folders with a badge. Providers are put in a shared registry, and a lookup
 * asks them in turn about one folder in the current document state.
 */
import type { DocumentState } from "#store/document/document-state.ts";
import { extensionRegistry } from "#view/extensions/extension-registry.ts";

import type { Icon } from "./icons.ts";

export interface FolderBadge {
  readonly icon: Icon;
  readonly label: string;
  readonly detail: string;
}

/** Marks folders of the Items panel that are something more, such as components. */
export interface ItemsFolderBadge {
  readonly id: string;
  readonly order: number;
  readonly badge: (folderId: string, state: DocumentState) => FolderBadge | null;
}

const providers = extensionRegistry<ItemsFolderBadge>("Folder badge");

export const registerFolderBadge = providers.register;

export function folderBadgeFor(folderId: string, state: DocumentState): FolderBadge | null {
  // The first provider to return a badge decides and the rest aren't asked; null means the folder
  // has none.
  for (const provider of providers.all()) {
    const badge = provider.badge(folderId, state);
    if (badge) return badge;
  }
  return null;
}
