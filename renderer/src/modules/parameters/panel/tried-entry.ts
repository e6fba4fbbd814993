import { useState } from "react";

import { useTextEntry, type TextEntry } from "#interface/kit/fields/text-entry.ts";

interface TriedEntryOptions {
  readonly text: string;
  readonly selectOnFocus?: boolean;
  /** Gets trimmed text that differs. Answers when the model has taken it or refused it; nothing if it isn't tried. */
  readonly attempt: (typed: string) => Promise<unknown> | undefined;
}

/** A field that goes on showing what was typed while the model is rebuilt with it, which may take long. */
export function useTriedEntry({ text, attempt, ...rest }: TriedEntryOptions): TextEntry {
  const [tried, setTried] = useState<{ readonly typed: string } | null>(null);
  const shown = tried?.typed ?? text;
  return useTextEntry({
    ...rest,
    text: shown,
    commit(entered) {
      const typed = entered.trim();
      const outcome = typed === shown ? undefined : attempt(typed);
      if (!outcome) return undefined;
      const latest = { typed };
      setTried(latest);
      void outcome.finally(() => setTried((current) => (current === latest ? null : current)));
      return undefined;
    },
  });
}
