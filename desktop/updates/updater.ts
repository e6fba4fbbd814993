/*
 * Keeps one update state for the whole run and moves it on by the update client's events, by
 * clicks on the page's button and by the closing of the program. Timers and the button go through
 * one shared check, and what the client reports is logged, stored and passed to the page. A
 * requested update asks the program to close as soon as it is downloaded; the installing itself is
 * left to the quit step, which reads the phase to decide whether the program starts again. The
 * client is loaded once, and checks and the quit step wait for that loading.
 */
import { join } from "node:path";

import { errorText } from "#foundation/basics/text/error-text.ts";

import type { BridgeHandlers, NotifyPage } from "../contract/bridge-kinds.ts";
import type { SourceLogger } from "../log/protocol-log.ts";

import { feedDescription } from "./feed-settings.ts";
import type { UpdateClient } from "./update-client.ts";
import { enterPhase, followUpdate, initialUpdateState, type UpdateEvent, type UpdateState } from "./update-state.ts";
import { type Installation, unsupportedPackageReason } from "./update-support.ts";

const INITIAL_CHECK_DELAY_MS = 5000;
const PERIODIC_CHECK_INTERVAL_MS = 60 * 60_000;

interface UpdaterParts {
  readonly version: string;
  readonly installation: Installation;
  readonly dataFolder: string;
  readonly log: SourceLogger;
  readonly notify: NotifyPage;
  /** Ends the program, unless the user would rather go on working. */
  readonly requestClose: () => Promise<void>;
}

export interface Updater {
  readonly handlers: Pick<BridgeHandlers, "updates.status" | "updates.installNow">;
  readonly closeRefused: () => void;
  /** Installs what was downloaded; the last thing that the program does. */
  readonly installOnQuit: () => Promise<void>;
}

/** Looks for newer versions from now on, and says why where there can be none. */
export function startUpdater(parts: UpdaterParts): Updater {
  const { version, installation, dataFolder, log, notify, requestClose } = parts;
  const unsupported = unsupportedPackageReason(installation);
  let state = initialUpdateState(version, unsupported);
  // The check under way, or null. The timers and the button share it, so two checks don't overlap.
  let checking: Promise<void> | null = null;

  const enter = (next: UpdateState): void => {
    state = next;
    // The answer isn't waited for, so a slow page doesn't hold up the update.
    void notify("updates.onStatus", state.status);
  };
  const report = (event: UpdateEvent): void => {
    const { state: next, message } = followUpdate(state, event, Date.now());
    if (message !== undefined) log[event.type === "failed" ? "error" : "info"](message);
    enter(next);
    // Serves a click that came before the download was done. The new state has to be entered
    // first, because `install` reads the version from it.
    if (event.type === "downloaded" && next.isRequested) install("ready after button");
  };

  const loadClient = async (): Promise<UpdateClient | null> => {
    const { feedSettings, env } = installation;
    try {
      // Few builds need it.
      const { createUpdateClient } = await import("./update-client.ts");
      const client = await createUpdateClient({
        currentVersion: version,
        feedSettings,
        appImage: env["APPIMAGE"] ?? "",
        downloadedFile: join(dataFolder, "update.AppImage"),
        report,
      });
      const feed = await feedDescription(feedSettings);
      log.info(`on: version ${version}, feed ${feed}, check at start and every 60 min, install on quit`);
      // Both timers are unreferenced, so that they alone don't keep the process alive.
      setTimeout(() => void check("start"), INITIAL_CHECK_DELAY_MS).unref();
      setInterval(() => void check("hourly"), PERIODIC_CHECK_INTERVAL_MS).unref();
      return client;
    } catch (error) {
      // A failed load ends in the state of an unsupported package, with this text as the reason.
      // The null makes later checks and the quit step return without doing anything.
      const message = `The updater could not be loaded: ${errorText(error)}`;
      log.error(message);
      state = initialUpdateState(version, message);
      return null;
    }
  };
  if (unsupported !== null) log.info(`off: ${unsupported} (version ${version})`);
  const loading = unsupported === null ? loadClient() : Promise.resolve(null);

  const runCheck = async (trigger: string): Promise<void> => {
    // A click may come while the client is still loading; waiting here keeps it from being lost.
    const client = await loading;
    if (!client) return;
    const { phase, version: offered = "" } = state.status;
    // Returning is enough even for a click during a download: the request is noted in the state,
    // and the "downloaded" event acts on it.
    if (phase === "downloading" || phase === "ready" || phase === "installing") {
      log.info(`check (${trigger}) skipped: update ${offered} is ${phase}`);
      return;
    }
    log.info(`check (${trigger}) at version ${version}`);
    try {
      await client.check();
    } catch (error) {
      log.warn(`check (${trigger}) failed: ${errorText(error)}`);
    }
  };
  const check = (trigger: string): Promise<void> =>
    (checking ??= runCheck(trigger).finally(() => {
      // Runs after a failure too, so that the next trigger starts a new check. Until then a second
      // trigger gets the same promise, and its own name isn't logged.
      checking = null;
    }));

  const install = (trigger: string): void => {
    const { version: offered = "?" } = state.status;
    log.info(`Update now: closing to install ${offered} (${trigger}); the Korvath restarts`);
    // Entered before the close is requested, because `installOnQuit` restarts only from this phase
    // and `closeRefused` ignores all others.
    enter(enterPhase(state, { phase: "installing", version: offered }));
    void requestClose();
  };

  return {
    handlers: {
      "updates.status": () => state.status,
      async "updates.installNow"() {
        const { phase, version: offered, message = "" } = state.status;
        state = { ...state, isRequested: true };
        log.info(`Update now clicked (phase ${phase}${offered === undefined ? "" : `, ${offered}`})`);
        if (phase === "unsupported") enter(enterPhase(state, { phase, message }));
        else if (phase === "ready") install("button");
        else if (phase !== "installing") await check("button");
        return state.status;
      },
    },
    closeRefused() {
      const { phase, version: offered = "" } = state.status;
      if (phase !== "installing") return;
      log.info(`Update now: the close was cancelled; ${offered} stays ready and installs when the Korvath closes`);
      // The request is dropped along with the phase; if it stayed, a later "downloaded" event
      // could close the program without a new click.
      enter(enterPhase({ ...state, isRequested: false }, { phase: "ready", version: offered }));
    },
    async installOnQuit() {
      const { phase, version: offered = "" } = state.status;
      const client = await loading;
      if (!client || (phase !== "ready" && phase !== "installing")) return;
      const restarts = phase === "installing";
      log.info(
        restarts
          ? `installing ${offered} now, then starting it`
          : `installing ${offered} on quit (the next start is ${offered})`,
      );
      try {
        await client.install();
      } catch (error) {
        log.error(`${offered} could not be installed: ${String(error)}`);
      }
      // Reached after a failed install as well, since the error is only logged. A quit from
      // "ready" doesn't restart.
      if (restarts) client.restart();
    },
  };
}
