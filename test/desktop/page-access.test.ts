/*
 * Starts the program, takes the cookie of its page and asks for that page over plain HTTP, as
 * another process on the machine could. The request with everything right has to give 200 first,
 * so that each 403 after it can be put down to the one header that differs. Last, the cookie's
 * value must not appear in the command lines or the output of the program.
 */
import { readFileSync, readlinkSync } from "node:fs";
import { get } from "node:http";
import { join } from "node:path";
import { expect, it } from "vitest";

import { createAppHome } from "../support/program/start-app.ts";

const commandLineOf = (processId: number | string | undefined): string =>
  readFileSync(`/proc/${processId}/cmdline`, "utf8");

it("serves the page to its own window only", async () => {
  const home = createAppHome();
  const { page, process, output } = await home.start();
  const [cookie] = await page.context().cookies();
  const secret = cookie?.value ?? "";
  // The link's target is host name and process number, as in my-host-4711. Taking the last piece
  // finds the number even when the host name has hyphens.
  const browserId = readlinkSync(join(home.dataFolder, "browser", "SingletonLock"))
    .split("-")
    .at(-1);
  const port = /127\.0\.0\.1:(\d+)/.exec(commandLineOf(browserId))?.[1];

  const statusOf = (headers: Record<string, string>): Promise<number | undefined> =>
    new Promise((resolve, reject) => {
      // resume() throws the body away, so that unread data doesn't hold the connection.
      get({ port, path: "/index.html", headers }, (response) => resolve(response.resume().statusCode)).once(
        "error",
        reject,
      );
    });
  const own = { Host: "korvath.localhost", Cookie: `${cookie?.name}=${secret}` };
  expect(await statusOf(own)).toBe(200);
  const strangers = {
    "a process without the secret": { Host: own.Host },
    "a process with a wrong secret": { ...own, Cookie: `${cookie?.name}=${secret.replaceAll(/./g, "a")}` },
    "a page that has this address under another name": { ...own, Host: `127.0.0.1:${port}` },
    "a script that would outlive the program": { ...own, "Service-Worker": "script" },
    "a page of another origin": { ...own, Origin: "http://localhost" },
  };
  for (const [who, headers] of Object.entries(strangers)) expect([who, await statusOf(headers)]).toEqual([who, 403]);

  expect(secret.length).toBeGreaterThan(40);
  expect(commandLineOf(process.pid) + commandLineOf(browserId) + output()).not.toContain(secret);
});
