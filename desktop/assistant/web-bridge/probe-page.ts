import { randomBytes } from "node:crypto";
import type { OutgoingHttpHeaders } from "node:http";

interface ProbePage {
  readonly status: number;
  readonly headers: OutgoingHttpHeaders;
  readonly body: string;
}

const NONCE = /^[A-Za-z0-9_-]{8,64}$/u;
const COMMON_HEADERS = {
  "Content-Type": "text/html; charset=utf-8",
  "Cache-Control": "no-store",
  "X-Content-Type-Options": "nosniff",
  "Referrer-Policy": "no-referrer",
};

/**
 * A page that tells the one around it that the bridge is there. A web app shows it in a hidden frame, where a missing
 * bridge is no failure in the browser's console.
 */
export function probePage(query: URLSearchParams, allowedOrigins: readonly string[], hello: object): ProbePage {
  const [origin, nonce] = [query.get("origin") ?? "", query.get("nonce") ?? ""];
  if (!allowedOrigins.includes(origin) || !NONCE.test(nonce)) {
    const policy = "default-src 'none'; frame-ancestors 'none'";
    return { status: 403, headers: { ...COMMON_HEADERS, "Content-Security-Policy": policy }, body: "" };
  }
  const scriptNonce = randomBytes(16).toString("base64");
  const policy = `default-src 'none'; script-src 'nonce-${scriptNonce}'; frame-ancestors ${origin}`;
  const [message, target] = [{ ...hello, nonce }, origin].map((value) => inScript(value));
  const script = `parent.postMessage(${message}, ${target});`;
  return {
    status: 200,
    headers: { ...COMMON_HEADERS, "Content-Security-Policy": policy },
    body: `<!doctype html><meta charset="utf-8"><script nonce="${scriptNonce}">${script}</script>`,
  };
}

/** No text in it can end the script. */
const inScript = (value: unknown): string => JSON.stringify(value).replaceAll("<", "\\u003c");
