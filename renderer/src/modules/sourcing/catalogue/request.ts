import { CATALOGUE_API, CATALOGUE_DOMAIN } from "#interface/host/catalogue-addresses.ts";

import { allowedAddress } from "./allowed-address.ts";
import { CatalogueError } from "./catalogue-error.ts";

/** Without a byte for so long, the connection counts as lost: it would hold up an agent's other requests. */
const STALL_MS = 30_000;
const MOST_REDIRECTS = 5;
const REDIRECTS: ReadonlySet<number> = new Set([301, 302, 303, 307, 308]);
const LONGEST_JSON = 8 * 2 ** 20;

export interface CatalogueRequest {
  readonly url: string;
  /** Where redirects may lead. */
  readonly origins: readonly string[];
  readonly mostBytes: number;
  readonly tooLarge: CatalogueError;
  readonly refusal: (status: number) => CatalogueError;
}

/** The body of the answer. A cancellation passes through as it is; any other break is "offline". */
export async function requestBytes(request: CatalogueRequest, cancel?: AbortSignal): Promise<Uint8Array<ArrayBuffer>> {
  const own = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const keepAlive = (): void => {
    clearTimeout(timer);
    timer = setTimeout(() => own.abort(), STALL_MS);
  };
  try {
    keepAlive();
    const response = await follow(request, cancel ? AbortSignal.any([cancel, own.signal]) : own.signal);
    if (!response.ok) throw request.refusal(response.status);
    return await readBody(response, request, keepAlive);
  } catch (error) {
    if (error instanceof CatalogueError || cancel?.aborted) throw error;
    throw new CatalogueError("offline", `${CATALOGUE_DOMAIN} could not be reached: Online Parts needs internet.`);
  } finally {
    clearTimeout(timer);
    // Ends whatever is still coming.
    own.abort();
  }
}

async function follow(request: CatalogueRequest, signal: AbortSignal, redirects = 0): Promise<Response> {
  const { url, origins } = request;
  const options = { signal, credentials: "omit", referrerPolicy: "no-referrer" } as const;
  const response = await fetch(url, { ...options, redirect: "manual" });
  if (response.type === "opaqueredirect") {
    // A browser doesn't tell where to, but its content policy refuses foreign hosts.
    const followed = await fetch(url, options);
    if (allowedAddress(followed.url, origins)) return followed;
  } else {
    if (!REDIRECTS.has(response.status)) return response;
    const next = allowedAddress(response.headers.get("location") ?? "", origins, url);
    if (next && redirects < MOST_REDIRECTS) return follow({ ...request, url: next }, signal, redirects + 1);
  }
  throw new Error("The redirect is refused");
}

/** Counted as it is unpacked: a small compressed answer can hold gigabytes. */
async function readBody({ body }: Response, { mostBytes, tooLarge }: CatalogueRequest, onBytes: () => void) {
  const reader = body?.getReader();
  const chunks: Uint8Array[] = [];
  let length = 0;
  // oxlint-disable-next-line no-await-in-loop -- a stream
  for (let read = await reader?.read(); read?.value; read = await reader?.read()) {
    length += read.value.length;
    if (length > mostBytes) throw tooLarge;
    chunks.push(read.value);
    onBytes();
  }
  const bytes = new Uint8Array(length);
  chunks.reduce((at, chunk) => (bytes.set(chunk, at), at + chunk.length), 0);
  return bytes;
}

/** From the catalogue's service; `notFound` is the message for status 404. */
export async function requestJson(path: string, cancel?: AbortSignal, notFound?: string): Promise<unknown> {
  const request: CatalogueRequest = {
    url: `${CATALOGUE_API}${path}`,
    origins: [CATALOGUE_API],
    mostBytes: LONGEST_JSON,
    tooLarge: new CatalogueError("http", `The answer of ${CATALOGUE_DOMAIN} is too large.`),
    refusal: (status) =>
      status === 404 && notFound !== undefined
        ? new CatalogueError("notFound", notFound)
        : new CatalogueError("http", `${CATALOGUE_DOMAIN} answered HTTP ${status}.`),
  };
  const text = new TextDecoder().decode(await requestBytes(request, cancel));
  try {
    return JSON.parse(text);
  } catch {
    // Such as the login page of a hotel's network.
    throw new CatalogueError("http", `The answer of ${CATALOGUE_DOMAIN} could not be read.`);
  }
}
