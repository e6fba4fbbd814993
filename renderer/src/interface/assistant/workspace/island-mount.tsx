/*
 * Mounts the chat while the store says it is open, and unmounts it on closing.
 */
import { lazy, Suspense, type ReactNode } from "react";

import { useSelected } from "#store/use-selected.ts";

import { assistantStore } from "../runtime/assistant-store.ts";

/**
 * `lazy` expects a default export, so the named component is passed on as `default`.
 */
const AssistantIsland = lazy(async () => {
  const { AssistantIsland: component } = await import("../island/assistant-island.tsx");
  return { default: component };
});

/** The chat's code is loaded once it is first opened. */
export const AssistantIslandMount = (): ReactNode =>
  useSelected(assistantStore, ({ open }) => open) && (
    <Suspense>
      <AssistantIsland />
    </Suspense>
  );
