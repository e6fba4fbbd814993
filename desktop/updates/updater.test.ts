/*
 * Runs the updater as a whole against a local HTTP server, a temporary folder and a key pair made
 * for the run. `offer` fills and signs the feed, `start` writes the settings and starts the
 * updater, and the tests then act through its handlers and look at statuses, log lines and files.
 * What is served stays from test to test, so a test that depends on the feed calls `offer` before
 * it checks for updates.
 */
import { createHash, generateKeyPairSync, sign } from "node:crypto";
import { once } from "node:events";
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setImmediate as nextTurn } from "node:timers/promises";
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";

import type { UpdateStatus } from "../contract/desktop-bridge.ts";
import type { SourceLogger } from "../log/protocol-log.ts";

import type { Installation } from "./update-support.ts";
import { startUpdater } from "./updater.ts";

/**
 * The private key signs the feed in `offer`; the public one goes into the settings in the form
 * that `readFeedSettings` decodes.
 */
const { publicKey, privateKey } = generateKeyPairSync("ed25519");
const PUBLIC_KEY = publicKey.export({ format: "der", type: "spki" }).toString("base64");

/** What the feed answers, by file name. */
const served = new Map<string, string>();
const server = createServer(({ url = "" }, response) => {
  // "/feed/new.AppImage" is looked up as "new.AppImage"; a name that isn't served gets a 404.
  const content = served.get(url.slice("/feed/".length));
  response.writeHead(content === undefined ? 404 : 200).end(content);
});
let feedAddress = "";
let folder = "";
const at = (name: string): string => join(folder, name);

beforeAll(async () => {
  // Port 0 lets the system choose a free one, which is why the address is known only after
  // "listening".
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  const address = server.address();
  feedAddress = `http://127.0.0.1:${typeof address === "object" ? address?.port : ""}/feed`;
});
afterAll(() => void server.close());
beforeEach(() => {
  // Each test gets its own folder, so no downloaded package is left for the next one to find.
  folder = mkdtempSync(join(tmpdir(), "korvath-updates-"));
  writeFileSync(at("Korvath.AppImage"), "old", { mode: 0o755 });
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

/** Says by a file beside it that it was started, and what it was told. */
const NEW_PROGRAM = `#!/bin/sh\necho "told $APPIMAGE" > "$(dirname "$0")/started"\n${"#".repeat(500_000)}`;

interface Offer {
  readonly version?: string;
  readonly content?: string;
  readonly files?: readonly object[];
}

/**
 * Describes `NEW_PROGRAM`, whatever an offer's `content` is; other content therefore fails the
 * check. The length in characters equals that in bytes because the script is plain ASCII.
 */
const ANNOUNCED = {
  url: "new.AppImage",
  size: NEW_PROGRAM.length,
  sha512: createHash("sha512").update(NEW_PROGRAM).digest("base64"),
};

/**
 * The default 1.10.0 against the installed 1.9.0 also shows that versions are compared by number:
 * as text, "1.10.0" would come before "1.9.0".
 */
function offer({ version = "1.10.0", content = NEW_PROGRAM, files = [ANNOUNCED] }: Offer = {}): void {
  const feed = JSON.stringify({ version, date: "2026-12-07", files });
  served.set("latest-linux.json", feed);
  served.set("latest-linux.json.sig", sign(null, Buffer.from(feed), privateKey).toString("base64"));
  served.set("new.AppImage", content);
}

/**
 * A function, because `folder` changes before each test.
 */
const appImage = (): Installation => ({
  isInstalled: true,
  platform: "linux",
  env: { APPIMAGE: at("Korvath.AppImage") },
  feedSettings: at("app-update.yml"),
});

interface Start {
  readonly url?: string | undefined;
  readonly version?: string | undefined;
  readonly installation?: Installation;
}

/** The program in an AppImage, run by a user who closes its window or doesn't. */
function start({ url = feedAddress, version = "1.9.0", installation = appImage() }: Start = {}) {
  // The address is written without a final slash, so `readFeedSettings` has to add it. This must
  // be on disk before the updater starts.
  writeFileSync(at("app-update.yml"), `provider: signed\nurl: ${url}\npublicKey: ${PUBLIC_KEY}\n`);
  const statuses: UpdateStatus[] = [];
  const lines: string[] = [];
  const write = (message: unknown): void => void lines.push(String(message));
  const log: SourceLogger = { debug: write, info: write, warn: write, error: write };
  const requestClose = vi.fn<() => Promise<void>>().mockResolvedValue();
  const updater = startUpdater({
    version,
    installation,
    dataFolder: folder,
    log,
    // Records each status that the updater sends out, in order, so that tests can see phases that
    // have already passed.
    notify: async (_kind, ...args) => {
      statuses.push(Object(args[0]));
      return true;
    },
    requestClose,
  });
  // Asks for the current status every 5 ms and fails when the phase doesn't come up before the
  // time limit of `waitFor`.
  const reaches = (phase: UpdateStatus["phase"]): Promise<void> =>
    vi.waitFor(() => expect(updater.handlers["updates.status"]()).toMatchObject({ phase }), { interval: 5 });
  return { ...updater, ...updater.handlers, requestClose, reaches, statuses, lines };
}
const installed = (): string => readFileSync(at("Korvath.AppImage"), "utf8");

it("installs a new version at once when the user asks for it, or else when the program ends", async () => {
  offer();
  const program = start();
  // Two clicks at once must lead to one check and one request to close; the log below has both
  // clicks but a single "check (button)".
  await Promise.all([program["updates.installNow"](), program["updates.installNow"]()]);
  await program.reaches("installing");
  expect(program.requestClose).toHaveBeenCalledOnce();
  const common = { currentVersion: "1.9.0", requested: true, version: "1.10.0" };
  const [checking, found, ...rest] = program.statuses;
  expect([checking, found]).toEqual([
    { phase: "checking", currentVersion: "1.9.0", requested: true },
    { ...common, phase: "downloading", percent: 0 },
  ]);
  // How many progress steps there are depends on how the pieces arrive, so only the last three
  // statuses are compared. The "download" lines are filtered out further down for the same reason.
  expect(rest.slice(-3)).toEqual([
    { ...common, phase: "downloading", percent: 100 },
    { ...common, phase: "ready" },
    { ...common, phase: "installing" },
  ]);

  // A cancelled close goes back to "ready" and drops the user's request. The package is then still
  // installed on quitting, but not started, as the last expectation of this test shows.
  program.closeRefused();
  expect(program["updates.status"]()).toEqual({ phase: "ready", currentVersion: "1.9.0", version: "1.10.0" });
  expect(installed()).toBe("old");
  await program.installOnQuit();
  // The new file must have the execute permission of the old one, or it couldn't be started. The
  // remainder by 0o1000 keeps the nine permission bits and drops the file type.
  expect([installed() === NEW_PROGRAM, statSync(at("Korvath.AppImage")).mode % 0o1000]).toEqual([true, 0o755]);
  // The waiting package and any temporary file must be gone after the installation.
  expect(readdirSync(folder).toSorted()).toEqual(["Korvath.AppImage", "app-update.yml"]);
  expect(program.lines.filter((line) => !line.startsWith("download "))).toEqual([
    "Update now clicked (phase idle)",
    "Update now clicked (phase idle)",
    `on: version 1.9.0, feed signed ${feedAddress}, check at start and every 60 min, install on quit`,
    "check (button) at version 1.9.0",
    "found 1.10.0 (released 2026-12-07, 0.5 MB); downloading in the background",
    expect.stringMatching(/^ready: 1\.10\.0 downloaded in \d\.\d s to .*; installs when the Korvath closes$/),
    "Update now: closing to install 1.10.0 (ready after button); the Korvath restarts",
    "Update now: the close was cancelled; 1.10.0 stays ready and installs when the Korvath closes",
    "installing 1.10.0 on quit (the next start is 1.10.0)",
  ]);
  expect(existsSync(at("started"))).toBe(false);
});

it("looks for new versions by itself, but not while one waits", async () => {
  offer();
  // Fakes just these two, so that file and network work goes on and `nextTurn` can wait for it.
  vi.useFakeTimers({ toFake: ["setTimeout", "setInterval"] });
  const program = start();
  // The first line tells that the updater is on; moving the clock sooner could miss its timer.
  while (program.lines.length === 0) await nextTurn();
  // The first check is due after exactly 5000 ms: at 4999 the log still has its one line, and the
  // next millisecond brings the second.
  vi.advanceTimersByTime(4999);
  expect(program.lines).toHaveLength(1);
  vi.advanceTimersByTime(1);
  while (program.statuses.at(-1)?.phase !== "ready") await nextTurn();
  // One hour on, the repeated check comes due but is skipped, since a version is already waiting.
  vi.advanceTimersByTime(3_600_000);
  await nextTurn();
  vi.useRealTimers();
  expect(program.lines[1]).toBe("check (start) at version 1.9.0");
  expect(program.lines.at(-1)).toBe("check (hourly) skipped: update 1.10.0 is ready");
  expect(program.requestClose).not.toHaveBeenCalled();
});

it("goes on without updates when the build says nothing useful about them", async () => {
  // "nowhere" becomes "nowhere/", which `new URL` refuses without a base, so reading the settings
  // fails.
  const program = start({ url: "nowhere" });
  const message = "The updater could not be loaded: Invalid URL";
  await program["updates.installNow"]();
  expect(program["updates.status"]()).toMatchObject({ phase: "unsupported", message });
  expect(program.lines).toContain(message);
});

it("starts the new version when the user wanted it at once", async () => {
  offer();
  // The started script prints `$APPIMAGE`. That "told" is followed by nothing shows that
  // `startPackage` has removed the old value from the environment.
  vi.stubEnv("APPIMAGE", "the old program");
  const program = start();
  await program["updates.installNow"]();
  await program.reaches("installing");
  await program.installOnQuit();
  await vi.waitFor(() => expect(readFileSync(at("started"), "utf8")).toBe("told \n"));
  vi.unstubAllEnvs();
});

const DAMAGED = "The update's package is damaged";
/**
 * The feed that names this address is signed correctly, yet `requestUpdate` refuses it before
 * sending anything, as the host isn't a loopback one.
 */
const IN_THE_OPEN = { ...ANNOUNCED, url: "http://example.org/new.AppImage" };

// Each row holds a name, what differs in the offer or the start, and the expected status; a row
// without a phase expects "failed". "told" and "lied" are equally long, so that row can be caught
// by the hash alone, while the longer and the halved package already differ in size.
it.each<[string, Offer & { readonly url?: string; readonly installed?: string }, Partial<UpdateStatus>]>([
  ["the installed version", { version: "1.9.0" }, { phase: "current", version: "1.9.0" }],
  ["an older version", { version: "1.8.10" }, { phase: "current" }],
  ["a version on trial", { version: "2.0.0-beta" }, { phase: "current" }],
  ["the version that was on trial", { installed: "1.10.0-beta" }, { phase: "installing" }],
  ["another package than announced", { content: NEW_PROGRAM.replace("told", "lied") }, { message: DAMAGED }],
  ["a longer package than announced", { content: `${NEW_PROGRAM}#` }, { message: DAMAGED }],
  ["half a package", { content: NEW_PROGRAM.slice(0, 9999) }, { message: DAMAGED }],
  ["no package", { files: [] }, { message: "The update feed offers no package" }],
  ["a package in the open", { files: [IN_THE_OPEN] }, { message: `Updates need https, not ${IN_THE_OPEN.url}` }],
  ["a feed in the open", { url: "http://example.org/" }, { message: expect.stringContaining("Updates need https") }],
  ["a feed that isn't there", { url: "http://127.0.0.1:1" }, { message: "The update feed can't be reached" }],
])("offered %s, the program knows what to do", async (_what, { url, installed: version, ...offered }, outcome) => {
  offer(offered);
  const { phase = "failed" } = outcome;
  const program = start({ url, version });
  await program["updates.installNow"]();
  await program.reaches(phase);
  // `requested` is still true after "current" and "failed", because those statuses are built
  // before the request is cleared.
  expect(program["updates.status"]()).toMatchObject({ ...outcome, phase, requested: true });
  // Nothing has quit yet, so the old program is in place in every row. The package waits only
  // where it was accepted; a damaged one has been removed.
  expect([installed(), existsSync(at("update.AppImage"))]).toEqual(["old", phase === "installing"]);
});

it("trusts nobody but the builder, and tries again after a failure", async () => {
  offer({ version: "9.0.0" });
  // The bytes of the feed stay the same and the signature is well formed; only the key behind it
  // is another.
  const { privateKey: stolen } = generateKeyPairSync("ed25519");
  const feed = Buffer.from(served.get("latest-linux.json") ?? "");
  served.set("latest-linux.json.sig", sign(null, feed, stolen).toString("base64"));
  const program = start();
  await program["updates.installNow"]();
  const message = "The update feed has a wrong signature";
  expect(program.statuses.at(-1)).toMatchObject({ phase: "failed", message });
  // The first line comes from the "failed" event, the second from the check that the button began.
  expect(program.lines.slice(-2)).toEqual([`failed: ${message}`, `check (button) failed: ${message}`]);

  // Signs with the right key again; the same running updater must recover without a new start.
  offer();
  await program["updates.installNow"]();
  await program.reaches("installing");
  // Somebody exchanges what waits to be installed.
  writeFileSync(at("update.AppImage"), NEW_PROGRAM.replace("told", "lied"));
  // The exchange happens after the download was checked, so only the second check in
  // `installPackage` can notice it. The old program must survive that failure.
  program.closeRefused();
  await program.installOnQuit();
  expect(installed()).toBe("old");
  expect(program.lines.at(-1)).toBe(`1.10.0 could not be installed: Error: ${DAMAGED}`);
});

// The first reason that applies wins: the checkout is on darwin too, but is told about the
// development build. The last row passes all tests on the environment and fails because "/none"
// doesn't exist.
it.each<[string, Partial<Installation>, string]>([
  ["a checkout", { isInstalled: false, platform: "darwin" }, "Updates are off in a development build."],
  ["a plain folder", {}, "Updates need the AppImage package."],
  [
    "a portable program",
    { platform: "win32", env: { PORTABLE_EXECUTABLE_DIR: "D:" } },
    "Updates need the installed version (setup), not the portable one.",
  ],
  ["another system", { platform: "darwin" }, "There is no update feed for darwin."],
  ["a build of one's own", { env: { APPIMAGE: "/a" } }, "This build has no update feed (app-update.yml is missing)."],
])("tells why %s doesn't update itself", async (_what, installation, message) => {
  const program = start({
    installation: { isInstalled: true, platform: "linux", env: {}, feedSettings: "/none", ...installation },
  });
  const status = { phase: "unsupported", currentVersion: "1.9.0", message };
  expect(program["updates.status"]()).toEqual(status);
  // The click is noted as a request, but the phase stays "unsupported", and quitting afterwards
  // adds no line to the log.
  expect(await program["updates.installNow"]()).toEqual({ ...status, requested: true });
  await program.installOnQuit();
  expect(program.lines).toEqual([`off: ${message} (version 1.9.0)`, "Update now clicked (phase unsupported)"]);
});
