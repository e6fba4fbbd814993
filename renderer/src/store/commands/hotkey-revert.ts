/** A letter runs its command at once. When a second one shows that a name was being typed, that is taken back. */
import { documentStore } from "#store/document/document-store.ts";

/** Compares some state with what it was when the probe was made. */
export interface HotkeyRevertProbe {
  changed(): boolean;
  /** Whether the change can be undone exactly. */
  revertible(): boolean;
  revert(): void;
}

function documentProbe(): HotkeyRevertProbe {
  const now = documentStore.getState;
  const { activeTool, selection, features } = now();
  return {
    changed: () => now().activeTool !== activeTool || now().selection !== selection || now().features !== features,
    revertible: () => now().features === features && !activeTool,
    revert() {
      if (now().activeTool) now().cancel();
      if (now().selection !== selection) now().setSelection(selection);
    },
  };
}

const entries = new Set([{ makeProbe: documentProbe, last: false }]);

/** `last` is reverted after all others. Answers the remover. */
export function registerHotkeyRevertProbe(makeProbe: () => HotkeyRevertProbe, { last = false } = {}): () => void {
  const entry = { makeProbe, last };
  entries.add(entry);
  return () => void entries.delete(entry);
}

/** Notes the present state. The answer puts all of it back, or nothing and says so. */
export function combineHotkeyRevertProbes(): { readonly revert: () => boolean } {
  const probes = [...entries].toSorted((a, b) => Number(b.last) - Number(a.last)).map(({ makeProbe }) => makeProbe());
  return {
    revert() {
      const changed = probes.filter((probe) => probe.changed());
      if (!changed.every((probe) => probe.revertible())) return false;
      for (const probe of changed.toReversed()) probe.revert();
      return true;
    },
  };
}
