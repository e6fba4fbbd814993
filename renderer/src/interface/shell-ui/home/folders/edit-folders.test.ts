/*
 * Checks the folder edits and the reading of stored folders against each other. Most states are
 * built through createHomeFolder itself, so the limits and the naming rules already apply while a
 * case is being set up. Refused edits are checked with toBe, because callers rely on getting the
 * same object back.
 */
import { expect, it } from "vitest";

import { createHomeFolder, deleteHomeFolder, moveHomeFolder, movePlacement, renameHomeFolder } from "./edit-folders.ts";
import { emptyHomeFolders, folderProjectCount, type HomeFolders } from "./home-folders.ts";
import { sanitizeHomeFolders } from "./sanitize-folders.ts";

type Written = readonly [id: string, parent: string | null, name?: string];

/**
 * A folder that is refused leaves the state as it was, and the remaining ones are still tried.
 */
const made = (...folders: readonly Written[]): HomeFolders =>
  folders.reduce((state, [id, parent, name]) => createHomeFolder(state, parent, id, name) ?? state, emptyHomeFolders());
const written = ({ folders }: HomeFolders) => folders.map(({ id, parent, name }) => [id, parent, name]);
/**
 * Each folder sits in the one before it: chain(3) gives f0, f1 in f0, and f2 in f1.
 */
const chain = (length: number) => Array.from({ length }, (_, n): Written => [`f${n}`, n === 0 ? null : `f${n - 1}`]);

it("gives each folder a name of its own among its siblings, which the next start reads unchanged", () => {
  const long = "x".repeat(100);
  // Renaming c meets "New folder" and "New folder 2" in other letter case, so it gets the number
  // 3. The second long name is cut to 78 characters to leave room for " 2" within 80.
  const state = renameHomeFolder(
    made(["a", null], ["b", null], ["c", null], ["d", "a", long], ["e", "a", long]),
    "c",
    " NEW   folder ",
  );
  expect(state.folders.map(({ name }) => name)).toEqual([
    "New folder",
    "New folder 2",
    "NEW folder 3",
    "x".repeat(80),
    `${"x".repeat(78)} 2`,
  ]);
  expect(sanitizeHomeFolders(JSON.parse(JSON.stringify(state)))).toEqual(state);
});

it("refuses too many folders, too deep ones and circles", () => {
  expect(made(...Array.from({ length: 201 }, (_, n): Written => [`f${n}`, null])).folders).toHaveLength(200);
  // f8 would be at depth 9 and is refused, so f0 to f7 and "other" make nine folders.
  const deep = made(...chain(9), ["other", null]);
  expect(deep.folders).toHaveLength(9);
  // Under "other", f0 would be at depth 2 with seven levels below it, 9 in all. Moving f1 instead
  // gives 2 + 6 = 8, which just fits.
  expect(moveHomeFolder(deep, "f0", "other")).toBe(deep);
  expect(moveHomeFolder(deep, "f1", "other")).not.toBe(deep);
  const short = made(...chain(2));
  expect(moveHomeFolder(short, "f0", "f1")).toBe(short);
});

it("keeps what a deleted folder held, one level up", () => {
  const state = {
    ...made(["a", null, "Parts"], ["b", "a", "Old"], ["c", null, "old"]),
    placement: { "/1": "a", "/2": "b" },
  };
  expect(folderProjectCount(state, "a", ["/1", "/2", "/3"])).toBe(2);
  // Old moves up beside "old" and becomes "Old 2". Project /1 has no folder above to go to, so it
  // is reported as unfiled, while /2 stays in b.
  const top = deleteHomeFolder(state, "a");
  expect([written(top.state), top.state.placement, top.unfiled]).toEqual([
    [
      ["b", null, "Old 2"],
      ["c", null, "old"],
    ],
    { "/2": "b" },
    ["/1"],
  ]);
  expect(deleteHomeFolder(state, "b")).toMatchObject({ state: { placement: { "/1": "a", "/2": "a" } }, unfiled: [] });
  expect(movePlacement(state, "/2", "/moved").placement).toEqual({ "/1": "a", "/moved": "b" });
});

it("reads what is usable of damaged folders", () => {
  const parents = { self: "self", a: "b", b: "a", orphan: "gone", dropped: undefined, child: "orphan" };
  // The undefined parent is neither null nor a string, so that folder is dropped and its project
  // /1 loses its placement. Unknown and circular parents only send a folder to the top level.
  const folders = Object.entries(parents).map(([id, parent]) => ({ id, name: id, parent }));
  const placement = { "/1": "dropped", "/2": "child", "/3": 7 };
  const state = sanitizeHomeFolders({ version: 1, folders: [null, ...folders, ...folders], placement });
  expect(state.folders.map(({ id, parent }) => [id, parent])).toEqual([
    ["self", null],
    ["a", null],
    ["b", null],
    ["orphan", null],
    ["child", "orphan"],
  ]);
  expect(state.placement).toEqual({ "/2": "child" });
  expect(sanitizeHomeFolders({ version: 2, folders })).toEqual(emptyHomeFolders());
});
