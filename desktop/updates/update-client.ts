import { downloadPackage } from "./download.ts";
import { readFeedSettings } from "./feed-settings.ts";
import { readFeed, type Release } from "./feed.ts";
import { installPackage, startPackage } from "./install-package.ts";
import type { UpdateEvent } from "./update-state.ts";

export interface UpdateClientOptions {
  readonly currentVersion: string;
  readonly feedSettings: string;
  /** The file that the program runs from. */
  readonly appImage: string;
  /** Where a package waits to be installed. */
  readonly downloadedFile: string;
  readonly report: (event: UpdateEvent) => void;
}

export interface UpdateClient {
  /** Resolves once the feed has answered. A newer version is then downloaded in the background. */
  check(): Promise<void>;
  /** Puts what was downloaded into the place of the running program. */
  install(): Promise<void>;
  /** Starts the installed program once this one has ended. */
  restart(): void;
}

/** Finds, fetches and installs newer versions. */
export async function createUpdateClient(options: UpdateClientOptions): Promise<UpdateClient> {
  const { currentVersion, appImage, downloadedFile, report } = options;
  const settings = await readFeedSettings(options.feedSettings);
  let newest: Release | null = null;

  const download = async ({ package: offered }: Release): Promise<void> => {
    let percent = 0;
    try {
      await downloadPackage(offered, downloadedFile, (transferred) => {
        const reached = Math.floor((transferred / offered.size) * 100);
        if (reached > percent) report({ type: "progress", transferred, size: offered.size });
        percent = reached;
      });
      report({ type: "downloaded", file: downloadedFile });
    } catch (error) {
      report({ type: "failed", error });
    }
  };

  return {
    async check() {
      report({ type: "checking" });
      try {
        newest = await readFeed(settings);
      } catch (error) {
        report({ type: "failed", error });
        throw error;
      }
      const { version, date, package: offered } = newest;
      if (isNewer(version, currentVersion)) {
        report({ type: "found", version, date, size: offered.size });
        void download(newest);
      } else report({ type: "current", version });
    },
    async install() {
      if (newest) await installPackage(newest.package, downloadedFile, appImage);
    },
    restart: () => startPackage(appImage),
  };
}

/** Takes no versions that are still being tried, such as "2.0.0-beta". */
function isNewer(offered: string, current: string): boolean {
  if (!/^\d+\.\d+\.\d+$/.test(offered)) return false;
  const [release = "", trial] = current.split("-", 2);
  const order = offered.localeCompare(release, "en", { numeric: true });
  return order > 0 || (order === 0 && trial !== undefined);
}
