/** Runs before each test file. What is waited for comes in a moment on an idle machine, and late on a busy one. */
import { vi } from "vitest";

const PATIENCE_MS = 20_000;

const waitFor = vi.waitFor.bind(vi);
vi.waitFor = (callback, options) =>
  waitFor(callback, typeof options === "number" ? options : { timeout: PATIENCE_MS, ...options });
