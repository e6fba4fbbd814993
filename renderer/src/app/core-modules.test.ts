/*
 * Checks that the core modules install, and that they can also be loaded outside the page. For the
 * latter it bundles them in memory, looks at the imports that are left and runs the code in a
 * separate Node process.
 */
import { execFileSync } from "node:child_process";
import { build } from "vite";
import { expect, it } from "vitest";

import { findCommand } from "#store/commands/command-registry.ts";
import { installModules } from "#store/modules/install-modules.ts";

import { CORE_MODULES } from "./core-modules.ts";

it("installs all modules", () => {
  installModules(CORE_MODULES);
  expect(findCommand("edit.undo")).toBeDefined();
});

it("loads them in a plain process, without React and without starting anything", async () => {
  // A server build leaves packages as imports, which is what makes them visible to the checks
  // below.
  const built = await build({
    configFile: false,
    logLevel: "error",
    build: { ssr: `${import.meta.dirname}/core-modules.ts`, write: false },
  });
  const [bundle] = "output" in built ? built.output : [];
  expect(bundle?.imports).toContain("zustand/vanilla");
  // Refuses names that begin with "react" and the bare "zustand"; "zustand/vanilla" passes.
  expect(bundle?.imports.filter((name) => /^(?:react|zustand$)/u.test(name))).toEqual([]);

  const refuseTimers = `
    globalThis.setTimeout = globalThis.setInterval = globalThis.setImmediate = () => { throw new Error("A timer"); };
  `;
  // Static imports are evaluated before this text, so the refusal of timers applies to the bundled
  // code itself. A throw there ends the process with an error, which `execFileSync` passes on.
  const input = `${refuseTimers}${bundle?.code}\nconsole.log(CORE_MODULES.map(({ id }) => id).join());`;
  const printed = execFileSync(process.execPath, ["--input-type=module", "-"], { input, encoding: "utf8" });
  expect(printed.trim()).toBe(CORE_MODULES.map(({ id }) => id).join());
});
