// @vitest-environment happy-dom
import { expect, it, vi } from "vitest";

it.each([
  ["/.blank", 0],
  ["/index.html", 1],
])("watches over the closing of the page, and lets go of the document before it: %s", async (pathname, witnesses) => {
  const origin = "http://korvath.localhost";
  // The imported script does its work while it loads, so the second case needs a fresh module
  // registry to run it again, and the globals it reads must be stubbed before the import.
  vi.resetModules();
  vi.stubGlobal("location", { origin, pathname });
  vi.stubGlobal("navigation", new EventTarget());
  vi.stubGlobal("inPageSettings", {
    send: "send",
    receive: "receive",
    address: `${origin}/index.html`,
    stored: {},
    versions: {},
  });
  vi.stubGlobal("send", () => {});
  await import("./start.ts");
  dispatchEvent(new Event("load"));
  expect(document.querySelectorAll("iframe")).toHaveLength(witnesses);
});
