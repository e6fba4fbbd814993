/*
 * Posts the geometry report to the thread that started this worker, once, on loading.
 */
import { geometryReport } from "./report.ts";

self.postMessage(geometryReport());
