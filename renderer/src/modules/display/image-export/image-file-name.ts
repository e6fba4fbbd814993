import { fileStem } from "#foundation/basics/text/file-stem.ts";

const twoDigits = (value: number): string => String(value).padStart(2, "0");

/** "Bracket 2026-03-07 09-05": the project and the local time, so that one picture doesn't replace another. */
export function imageFileName(projectName: string, time: Date): string {
  const date = [time.getFullYear(), time.getMonth() + 1, time.getDate()].map(twoDigits).join("-");
  const clock = [time.getHours(), time.getMinutes()].map(twoDigits).join("-");
  return `${fileStem(projectName, "View")} ${date} ${clock}`;
}
