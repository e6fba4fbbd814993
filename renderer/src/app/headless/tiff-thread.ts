/*
 * Answers TIFF requests in a worker thread, one reply for each message. The log is redirected
 * before the listener is added, at the level given in `workerData` or else at "warn".
 */
import { parentPort, workerData } from "node:worker_threads";

import { answerTiffRequest } from "#modules/canvas/convert/tiff/answer-tiff-request.ts";
import type { TiffRequest } from "#modules/canvas/convert/tiff/tiff-messages.ts";

import { isLogLevel, logToStandardError } from "./log.ts";

// The decoder prints, and standard output belongs to the answers.
logToStandardError(isLogLevel(workerData) ? workerData : "warn");

parentPort?.on("message", (request: TiffRequest) => {
  void answerTiffRequest(request).then((reply) => parentPort?.postMessage(reply));
});
