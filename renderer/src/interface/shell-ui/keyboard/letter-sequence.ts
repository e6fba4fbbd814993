import { commandList } from "#store/commands/command-registry.ts";
import { scoreCommandText } from "#store/commands/command-search.ts";
import type { Command } from "#store/commands/command.ts";
import { combineHotkeyRevertProbes } from "#store/commands/hotkey-revert.ts";
import { documentStore } from "#store/document/document-store.ts";
import { notify } from "#store/notices.ts";

const LETTER_SEQUENCE_MS = 300;
/** Only the beginning of a word scores as high. */
const STRONG_SCORE = 2500;

const isStrongCommandMatch = (text: string): boolean =>
  commandList.some(({ label, keywords = [] }) =>
    [label, ...keywords].some((name) => (scoreCommandText(text, name) ?? 0) >= STRONG_SCORE),
  );

/** A hotkey that may yet turn out to be the first letter of a command's name. */
export class PendingLetter {
  readonly #letter: string;
  readonly #at: number;
  #capture: ReturnType<typeof combineHotkeyRevertProbes> | null = null;
  /** What waits until it is clear that the letter was meant as a hotkey. */
  #held: (() => void) | null = null;
  readonly #timer = setTimeout(() => this.flush(), LETTER_SEQUENCE_MS);

  constructor(key: string, at: number) {
    this.#letter = key.toLowerCase();
    this.#at = at;
  }

  run(command: Command): void {
    this.#capture = combineHotkeyRevertProbes();
    this.#held = () => documentStore.getState().pushRecentCommand(command.id);
    command.run(documentStore.getState());
  }

  refuse(notice: string): void {
    this.#held = () => notify(notice, "warning");
  }

  /** The two letters, when the key goes on to name a command and the first one's effect could be undone. */
  continuedBy(key: string, now: number): string | null {
    const letters = this.#letter + key.toLowerCase();
    const isInTime = now >= this.#at && now - this.#at <= LETTER_SEQUENCE_MS;
    if (!isInTime || !isStrongCommandMatch(letters) || this.#capture?.revert() === false) return null;
    this.#held = null;
    return letters;
  }

  flush(): void {
    const held = this.#held;
    clearTimeout(this.#timer);
    this.#held = null;
    held?.();
  }
}
