/*
 * Checks the search, the sorting and the day labels with tables of cases. The same four projects
 * and one folder serve each search, and the results are compared by title, group by group.
 */
import { expect, it } from "vitest";

import type { HomeFolders } from "../folders/home-folders.ts";

import { projectTitle, relativeDayLabel } from "./project-words.ts";
import { searchProjects, type ProjectSort } from "./search-projects.ts";

/**
 * The days run from 1 to 4 March, but "lid 9" was modified on 1 April, which puts it first under
 * "recent".
 */
const entries = ["/b/Lid 10.orvk", "C:\\a\\lid 9.ORVK", "Loose.orvk", "/b/Bracket.orvk"].map((path, day) => ({
  path,
  name: path.split(/[/\\]/u).at(-1) ?? "",
  missing: false,
  openedAt: `2025-03-0${day + 1}`,
  modifiedAt: day === 1 ? "2025-04-01" : null,
  thumbnail: null,
}));
const state: HomeFolders = {
  version: 1,
  folders: [{ id: "p", name: "Pläne", parent: null }],
  placement: { "/b/Bracket.orvk": "p" },
};

it.each<[current: string | null, query: string, sort: ProjectSort, shown: string[][], folders: number]>([
  [null, " ", "recent", [["lid 9", "Loose", "Lid 10"]], 1],
  [null, "", "name", [["lid 9", "Lid 10", "Loose"]], 1],
  [null, "", "folder", [["Loose"], ["Lid 10"], ["lid 9"]], 1],
  ["p", "", "name", [["Bracket"]], 0],
  [null, "pla\u0308ne BRACK", "name", [["Bracket"]], 0],
  ["p", "lid /b", "name", [["Lid 10"]], 0],
  [null, "orvk", "name", [], 0],
])("in %s, for %j, by %s shows %j", (current, query, sort, shown, folders) => {
  const view = searchProjects(entries, state, current, query, sort);
  expect([view.groups.map((group) => group.entries.map(projectTitle)), view.folders.length]).toEqual([shown, folders]);
});

// Now is 00:10 on 12 March. 23:50 on the 11th is 20 minutes ago yet "Yesterday", and the 5th is
// seven days back, so it gets its date.
it.each([
  ["2025-03-13T09:05", "Today 09:05"],
  ["2025-03-11T23:50", "Yesterday 23:50"],
  ["2025-03-06T23:00", "6 days ago"],
  ["2025-03-05T23:00", "5 Mar 2025"],
  ["soon", ""],
])("calls %s %j just after midnight", (time, label) => {
  expect(relativeDayLabel(time, new Date("2025-03-12T00:10"))).toBe(label);
});
