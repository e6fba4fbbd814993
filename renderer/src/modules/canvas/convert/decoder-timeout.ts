/** The largest scans take a few seconds. */
export const DECODER_TIMEOUT_MS = 20_000;
