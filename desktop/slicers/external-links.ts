import { EXTERNAL_PAGE_HOSTS } from "../contract/catalogue-addresses.ts";

import { hasControlCharacters, isAbsoluteAnywhere } from "./slicer-paths.ts";
import { startDetached } from "./start-detached.ts";

const BAMBU_IMPORT = "bambu-connect://import-file?";
/** An opener that has not failed by then stays for as long as the program that it started. */
const OPENER_FAILS_WITHIN_MS = 3000;

export function bambuConnectUrl(path: string, name: string): string {
  if (!isAbsoluteAnywhere(path)) throw new Error("Bambu Connect needs the absolute path of the sliced file.");
  if (!/\.gcode(?:\.3mf)?$/iu.test(path))
    throw new Error("Bambu Connect takes a sliced .gcode.3mf (or a Bambu .gcode).");
  return `${BAMBU_IMPORT}path=${encodeURIComponent(path)}&name=${encodeURIComponent(name)}&version=1.0.0`;
}

/** The only addresses that are ever handed to the system. */
export const isAllowedExternalUrl = (url: string): boolean =>
  isAllowedWebPage(url) ||
  (url.length <= 8192 && !hasControlCharacters(url) && URL.canParse(url) && url.startsWith(BAMBU_IMPORT));

export function isAllowedWebPage(url: string): boolean {
  if (url.length > 2048 || hasControlCharacters(url) || /\s/u.test(url) || !URL.canParse(url)) return false;
  const { protocol, username, password, port, hostname } = new URL(url);
  return protocol === "https:" && username + password + port === "" && EXTERNAL_PAGE_HOSTS.includes(hostname);
}

/** Not `cmd /c start`, which cuts an address at "&". */
function opener(): readonly [string, ...string[]] {
  if (process.platform === "win32") return ["rundll32", "url.dll,FileProtocolHandler"];
  return [process.platform === "darwin" ? "open" : "xdg-open"];
}

/** Has the system open the address with the program that is registered for it. */
export async function openExternal(url: string): Promise<void> {
  const [command, ...args] = opener();
  const child = await startDetached(command, [...args, url]);
  await new Promise<void>((resolve, reject) => {
    const timer = setTimeout(resolve, OPENER_FAILS_WITHIN_MS);
    child.once("exit", (code) => {
      clearTimeout(timer);
      if (code === 0) resolve();
      else reject(new Error(`${command} ended with exit code ${code ?? "none"}.`));
    });
  });
}
