/*
 * Puts the outcome of an import into the interop store, which holds one report at a time, so a new
 * one replaces the last.
 */
import { notify } from "#store/notices.ts";

import { interopStore } from "../interop-store.ts";

export const reportError = (title: string, ...lines: readonly string[]): void =>
  interopStore.setState({ report: { title, tone: "error", lines } });

export const reportWarning = (title: string, lines: readonly string[]): void =>
  interopStore.setState({ report: { title, tone: "warning", lines } });

/** A passing notice, unless there are remarks to be read. */
export function reportDone(title: string, message: string, remarks: readonly (string | undefined)[]): void {
  // Absent remarks go first, so a list holding just undefined counts as nothing to read and leads
  // to a plain notice.
  const lines = remarks.filter((remark) => remark !== undefined);
  if (lines.length === 0) notify(message);
  else reportWarning(title, [message, ...lines]);
}

export const couldNotImport = (fileName: string): string => `Could not import "${fileName}"`;

export const dismissReport = (): void => interopStore.setState({ report: null });
