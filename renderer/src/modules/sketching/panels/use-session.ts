import { inputEnvironmentStore } from "#store/input-environment-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

import type { SketchSession } from "../session/sketch-session.ts";
import { sketchSessionStore } from "../session/store.ts";

/** A part of the open sketch's session: the whole is replaced with every step of a drag. */
export const useSession = <Part>(select: (session: SketchSession) => Part): Part | undefined =>
  useSelected(sketchSessionStore, ({ session }) => (session ? select(session) : undefined));

/** What pen strokes become is offered only to those who may have a pen. */
export function useHasPen(): boolean {
  const penSeen = useSelected(preferencesStore, (preferences) => preferences.penSeen);
  return useSelected(inputEnvironmentStore, ({ tablet }) => tablet) || penSeen;
}
