import type { DocumentState } from "#store/document/document-state.ts";

import { commandList, findCommand } from "./command-registry.ts";
import type { Command } from "./command.ts";
import type { ListedCommand } from "./listed-command.ts";

export interface CommandSearchResult {
  readonly command: ListedCommand;
  readonly enabled: boolean;
  /** Why it is disabled. */
  readonly reason?: string;
  readonly score: number;
}

/** How good a match is, before anything else; the thousands of its score. */
export const SEARCH_TIERS = { exact: 5, prefix: 4, wordPrefix: 3, abbreviation: 2, subsequence: 1 } as const;

const TIER = 1000;
const KEYWORD_PENALTY = 50;
/** Keeps an exact keyword below every exact label. */
const BEST_KEYWORD_SCORE = SEARCH_TIERS.prefix * TIER + 99;
const SHORTCUT_SCORE = SEARCH_TIERS.exact * TIER - 10;
/** With a selection, weaker matches are listed only when they can run. */
const LEAST_DISABLED_SCORE = SEARCH_TIERS.wordPrefix * TIER - KEYWORD_PENALTY;

/** The best first; an empty query lists all commands, the recently used first. */
export function searchCommands(query: string, state: DocumentState): readonly CommandSearchResult[] {
  const sought = query.trim().toLowerCase();
  if (sought === "") return recentFirst(state.recentCommandIds).map((command) => resultOf(command, 0, state));
  const hasSelection = state.selection.length > 0;
  return commandList
    .flatMap((command) => {
      const score = scoreCommand(sought, command);
      return score === null ? [] : [resultOf(command, score, state)];
    })
    .filter(({ enabled, score }) => enabled || !hasSelection || score >= LEAST_DISABLED_SCORE)
    .toSorted((a, b) => tierOf(b) - tierOf(a) || Number(b.enabled) - Number(a.enabled) || b.score - a.score);
}

function recentFirst(recentIds: readonly string[]): readonly ListedCommand[] {
  const recent = recentIds.flatMap((id) => findCommand(id) ?? []);
  return [...new Set([...recent, ...commandList])];
}

function resultOf(command: ListedCommand, score: number, state: DocumentState): CommandSearchResult {
  const { enabled, reason } = command.availability(state);
  return { command, enabled, score, ...(reason === undefined ? {} : { reason }) };
}

/** A keyword's penalty does not cost it its tier. */
const tierOf = ({ score }: CommandSearchResult): number => Math.floor((score + KEYWORD_PENALTY) / TIER);

type SearchedTexts = Pick<Command, "label" | "keywords" | "shortcut">;

/** Null when nothing of the command matches; the query is trimmed and in lower case. */
export function scoreCommand(query: string, command: SearchedTexts): number | null {
  const score = scoreWhole(query, command);
  const words = query.split(/\s+/u);
  const holdsAll = (texts: SearchedTexts): boolean =>
    words.every((word) => (scoreWhole(word, texts) ?? 0) >= LEAST_DISABLED_SCORE);
  // "stl export" and "push pull" stand so in no text, but each of their words does.
  if (words.length < 2 || !holdsAll(command)) return score;
  const isInLabel = holdsAll({ label: command.label });
  return Math.max(score ?? 0, SEARCH_TIERS.abbreviation * TIER + (isInLabel ? 1 : 0));
}

function scoreWhole(query: string, { label, keywords = [], shortcut }: SearchedTexts): number | null {
  const labelScore = scoreCommandText(query, label);
  const scores = keywords.flatMap((keyword) => {
    const score = scoreCommandText(query, keyword);
    return score === null ? [] : [Math.min(score, BEST_KEYWORD_SCORE) - KEYWORD_PENALTY];
  });
  if (labelScore !== null) scores.push(labelScore + 1);
  if (shortcut?.toLowerCase() === query) scores.push(SHORTCUT_SCORE);
  return scores.length > 0 ? Math.max(...scores) : null;
}

const NO_WORD = /[^a-z0-9]+/u;

/** Null when the text does not match; the query is trimmed and in lower case. */
export function scoreCommandText(query: string, anyCase: string): number | null {
  const text = anyCase.toLowerCase();
  if (query === "" || text === "") return null;
  if (text === query) return SEARCH_TIERS.exact * TIER;
  if (text.startsWith(query)) return SEARCH_TIERS.prefix * TIER + 100 - text.length;

  const words = text.split(NO_WORD).filter((word) => word !== "");
  const wordAt = words.findIndex((word, index) => index > 0 && word.startsWith(query));
  if (wordAt > 0) return SEARCH_TIERS.wordPrefix * TIER + 100 - 10 * wordAt - text.length;

  const skipped = wordsSkipped(query.split(NO_WORD).join(""), words);
  if (skipped !== null) return SEARCH_TIERS.abbreviation * TIER + 100 - 10 * skipped - words.length;

  const compactness = subsequenceCompactness(query, text);
  return compactness === null ? null : SEARCH_TIERS.subsequence * TIER + compactness;
}

/**
 * Reads the letters as beginnings of words in their order, as "nsk" for "New Sketch", and answers the fewest words that
 * have to be skipped for it; null when they can't be read so.
 */
function wordsSkipped(letters: string, words: readonly string[]): number | null {
  const end = letters.length;
  if (end === 0) return null;
  // For each letter: the words to skip when the letters from there on are read from the words still to come.
  let skips = Array.from({ length: end + 1 }, (_, start) => (start === end ? 0 : Infinity));
  for (const word of words.toReversed()) {
    const later = skips;
    skips = later.map((without, start) => {
      if (start === end) return 0;
      let fewest = without + 1;
      for (let length = 1; start + length <= end && word[length - 1] === letters[start + length - 1]; length += 1) {
        fewest = Math.min(fewest, later[start + length] ?? Infinity);
      }
      return fewest;
    });
  }
  const fewest = skips[0] ?? Infinity;
  return fewest === Infinity ? null : fewest;
}

/** Higher the closer together the characters stand, and the earlier; null when they don't all occur in their order. */
function subsequenceCompactness(query: string, text: string): number | null {
  let first = -1;
  let last = -1;
  for (const character of query) {
    last = text.indexOf(character, last + 1);
    if (last < 0) return null;
    if (first < 0) first = last;
  }
  const span = last - first + 1;
  return (100 * query.length) / Math.max(span, query.length) - first;
}
