/*
 * Drives the online parts store without its panel, against the document store and a stubbed fetch.
 * The store lives as long as the module, so what one test leaves, such as the chosen part, is
 * still there in the next; each test therefore sets the words or the part that it needs.
 */
import { afterEach, expect, it, vi } from "vitest";

import { documentStore } from "#store/document/document-store.ts";
import { setSketchSessionProbe } from "#store/document/sketch-session-probe.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { setNotifier } from "#store/notices.ts";

import { parseCataloguePart, type CataloguePart } from "../catalogue/parse-part.ts";
import { sourcingModule } from "../sourcing-module.ts";

import { onlinePartsStore } from "./online-parts-store.ts";

// The store reads the sourcing slice of documentStore, so the module is installed before a test
// runs.
installModules([sourcingModule]);
const { getState } = onlinePartsStore;

afterEach(() => {
  vi.unstubAllGlobals();
  setNotifier(null);
  // A probe that still answers true would stop the inserts of later tests before their download.
  setSketchSessionProbe(() => false);
});

it("turns the pages of what is listed, not of a search that failed", async () => {
  const asked: string[] = [];
  vi.stubGlobal("fetch", async (url: string) => {
    const query = new URL(url).searchParams;
    asked.push(`${query.get("q")} ${query.get("page")}`);
    // fetch rejects with a TypeError when there is no network; requestBytes turns that into
    // “offline”.
    if (query.get("q") === "servo") throw new TypeError("Failed to fetch");
    return Response.json({ items: [{ id: "a", name: "A" }], hasNextPage: true });
  });
  getState().setQuery("bearing");
  await getState().search();
  getState().setQuery("servo");
  await getState().search();
  expect(getState()).toMatchObject({ status: "offline", result: { page: 1 } });
  // The field still says “servo”, but the listed result, and so its page 2, belongs to “bearing”.
  await getState().search(2);
  expect(asked).toEqual(["bearing 1", "servo 1", "bearing 2"]);
});

const part = (id: string): CataloguePart => {
  // Goes through the real parser, so the tests work with the same shape of part as the program.
  const found = parseCataloguePart({ id, name: id, stepUrl: `https://media.parts-catalogue.example/${id}.step` });
  if (!found) throw new Error(`${id} is no part`);
  return found;
};

/** Answers what ends the download with a failure; it also ends when the program gives it up. */
function slowDownload(): () => void {
  const failure = new AbortController();
  vi.stubGlobal("fetch", (_url: string, { signal }: { signal: AbortSignal }) => {
    // The reason of whichever signal ends first is passed on: the TypeError becomes an error for
    // the user, while insertPart swallows an abort that came with another project.
    const end = AbortSignal.any([signal, failure.signal]);
    return new Promise((_, reject) => end.addEventListener("abort", () => reject(end.reason)));
  });
  return () => failure.abort(new TypeError("Failed to fetch"));
}

it("tells of a failed download also when the user reads about another part by then", async () => {
  const notices: string[] = [];
  setNotifier((text) => notices.push(text));
  const fail = slowDownload();
  getState().choose(part("bearing"));
  const inserting = getState().insert();
  // Choosing another part does not stop the download, but its error no longer belongs beside what
  // is shown, so it has to become a notice.
  getState().choose(part("servo"));
  fail();
  await inserting;
  expect(notices).toEqual([expect.stringContaining("could not be reached")]);
  expect(getState()).toMatchObject({ chosen: { id: "servo" }, insertError: null, inserting: false });
});

it("gives a download up with the project that it was for", async () => {
  slowDownload();
  getState().choose(part("bearing"));
  const inserting = getState().insert();
  // Counts as opening another project even with an empty document, so insert ends without an
  // error.
  documentStore.getState().loadDocument([]);
  await inserting;
  expect(getState()).toMatchObject({ insertError: null, inserting: false });
});

it("downloads nothing while a sketch is open", async () => {
  const download = vi.fn(async () => new Response(null, { status: 500 }));
  vi.stubGlobal("fetch", download);
  setSketchSessionProbe(() => true);
  getState().choose(part("bearing"));
  await getState().insert();
  expect(getState().insertError).toBe("Finish or cancel the active tool first.");
  // The error alone would not prove this: the refusal has to come before the request.
  expect(download).not.toHaveBeenCalled();
});
