/*
 * Derives what Home shows of a recent file: its title, its time for sorting, its folder and a
 * label for its day. The functions keep no state, and the label takes the present time as an
 * argument, so a test can fix it.
 */
import type { RecentFileEntry } from "#interface/host/desktop-bridge.ts";

const DAY_MS = 24 * 60 * 60 * 1000;

export const projectTitle = ({ name }: RecentFileEntry): string => name.replace(/\.orvk$/iu, "");

/** In milliseconds; 0 when it is not known. */
export const projectTime = ({ modifiedAt, openedAt }: RecentFileEntry): number =>
  Date.parse(modifiedAt ?? "") || Date.parse(openedAt) || 0;

/** The folder on the disk. */
export const projectFolderOf = ({ path }: RecentFileEntry): string =>
  path.slice(0, Math.max(0, path.lastIndexOf("/"), path.lastIndexOf("\\")));

export const projectLocationText = (folder: string): string => folder.replaceAll("\\", "/");

const midnightOf = (date: Date): number => new Date(date.getFullYear(), date.getMonth(), date.getDate()).getTime();

/** Counts calendar days, not hours. */
export function relativeDayLabel(time: string, now: Date): string {
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) return "";
  // A day on which the clocks change has 23 or 25 hours, so the quotient can be 0.96 or 1.04;
  // rounding makes it 1.
  const days = Math.round((midnightOf(now) - midnightOf(date)) / DAY_MS);
  if (days >= 7) return date.toLocaleDateString("en-GB", { day: "numeric", month: "short", year: "numeric" });
  if (days > 1) return `${days} days ago`;
  // A time after today gives a negative count and is called "Today" as well.
  return `${days === 1 ? "Yesterday" : "Today"} ${date.toLocaleTimeString("en-GB", { hour: "2-digit", minute: "2-digit" })}`;
}
