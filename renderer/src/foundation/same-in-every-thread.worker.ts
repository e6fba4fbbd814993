/*
 * Computes the geometry report as the worker loads and posts it as one string.
 */
import { geometryReport } from "./same-in-every-thread.report.ts";

self.postMessage(geometryReport());
