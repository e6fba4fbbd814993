/** A parts catalogue on the loopback interface, which programs reach under its real names. */
import { execFileSync } from "node:child_process";
import { createHash, X509Certificate } from "node:crypto";
import { once } from "node:events";
import { readFileSync, writeFileSync } from "node:fs";
import type { ServerResponse } from "node:http";
import { createServer } from "node:https";
import { join } from "node:path";
import { gzipSync } from "node:zlib";

import { CATALOGUE_DOMAIN } from "../../../desktop/contract/catalogue-addresses.ts";
import { findChromium } from "../../../scripts/find-chromium.mjs";

const MEDIA = `https://media.${CATALOGUE_DOMAIN}`;
const PICTURE = `<svg xmlns="http://www.w3.org/2000/svg" width="400" height="300">
  <circle cx="200" cy="150" r="100" fill="none" stroke="gray" stroke-width="60" /></svg>`;

/**
 * The location may be relative: `circling` sends "/circling.step", which resolves to the address
 * just asked for, so a client that keeps following never arrives.
 */
const redirect = (location: string) => (response: ServerResponse) => void response.writeHead(302, { location }).end();

/** By the id of their part: answers to the request for its file that are not the file. */
const MISBEHAVIOURS: Readonly<Record<string, (response: ServerResponse) => void>> = {
  moved: redirect(`https://www.${CATALOGUE_DOMAIN}/bearing.step`),
  foreign: redirect("https://elsewhere.example/bearing.step"),
  circling: redirect("/circling.step"),
  gone: (response) => void response.writeHead(410).end(),
  // The status is 200, so the client can tell only from the content that this isn't the file.
  page: (response) => void response.end("<html>Sorry</html>"),
  // 50 MiB of zeros, which travel as a few dozen kilobytes and grow only when the client unpacks
  // them.
  bomb: (response) =>
    void response.writeHead(200, { "content-encoding": "gzip" }).end(gzipSync(Buffer.alloc(50 * 2 ** 20))),
  // Promises 999 bytes and breaks off after three; destroying in the callback lets those three go
  // out first.
  cut: (response) => void response.writeHead(200, { "content-length": 999 }).write("ISO", () => response.destroy()),
  // Never ends the response, so the request lasts until the client gives up or `close` cuts the
  // connection.
  stalled: (response) => void response.write("ISO"),
  endless(response) {
    // The next MiB waits for the callback of the last one, and an error, such as after the client
    // has left, ends the chain.
    const more = (): void => void response.write(Buffer.alloc(2 ** 20), (error) => error ?? more());
    more();
  },
};

/** `files` are STEP files by the id of their part; one is to be "bearing". The certificate goes into the folder. */
export async function serveCatalogue(folder: string, files: Readonly<Record<string, Uint8Array>>) {
  // `fields` come last so that they can replace `stepUrl`: "tampered" points to the file of
  // "bearing", which is why `files` must have one.
  const record = (id: string, fields: object = {}) => ({
    id,
    name: `Part ${id}`,
    stepUrl: `${MEDIA}/${id}.step`,
    ...fields,
  });
  const records = [
    ...Object.entries(files).map(([id, bytes]) =>
      record(id, {
        sha256: createHash("sha256").update(bytes).digest("hex"),
        license: "CC BY 4.0",
        category: "Bearings",
        pageUrl: `https://www.${CATALOGUE_DOMAIN}/parts/${id}`,
        pngUrl: `https://pictures.storage.${CATALOGUE_DOMAIN}/${id}.svg`,
        attributes: { bore: 8, sealed: true },
      }),
    ),
    record("tampered", { sha256: "0".repeat(64), stepUrl: `${MEDIA}/bearing.step` }),
    record("huge", { byteSize: 2 ** 30 }),
    ...Object.keys(MISBEHAVIOURS).map((id) => record(id)),
  ];

  const [key, cert] = [join(folder, "key.pem"), join(folder, "cert.pem")];
  // A wildcard stands for a single label: the first covers "www" and "media" but not
  // "pictures.storage", which needs the second. The last name is for the `foreign` redirect.
  const names = `subjectAltName=DNS:*.${CATALOGUE_DOMAIN},DNS:*.storage.${CATALOGUE_DOMAIN},DNS:elsewhere.example`;
  const request = "req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -days 2 -subj /CN=catalogue";
  // Only the fixed part is split at spaces; the paths are arguments of their own, so the folder's
  // name may contain spaces. It has to finish before the server reads both files.
  execFileSync("openssl", [...request.split(" "), "-keyout", key, "-out", cert, "-addext", names], { stdio: "ignore" });

  const requests: string[] = [];
  const server = createServer(
    { key: readFileSync(key), cert: readFileSync(cert) },
    ({ url = "", headers }, response) => {
      // All names lead to this one port, so the Host header alone tells which one the client
      // meant, and `requests` keeps it.
      const { pathname, searchParams, href } = new URL(url, `https://${headers.host}`);
      requests.push(href);
      response.setHeader("access-control-allow-origin", "*");
      if (pathname.endsWith(".svg"))
        return void response.writeHead(200, { "content-type": "image/svg+xml" }).end(PICTURE);
      if (pathname === "/v1/parts") {
        const [page, pageSize] = [Number(searchParams.get("page")), Number(searchParams.get("pageSize"))];
        const found = records.filter(({ name }) => name.includes(searchParams.get("q") ?? ""));
        // Pages count from 1: page 2 with a size of 3 takes the records at 3 to 5, and a further
        // page follows if more than 6 were found.
        const items = found.slice((page - 1) * pageSize, page * pageSize);
        return void response.end(
          JSON.stringify({ items, total: found.length, hasNextPage: page * pageSize < found.length }),
        );
      }
      // Both "/v1/parts/bearing" and "/bearing.step" come down to "bearing".
      const id = pathname.replace(/^.*\/|\.step$/gu, "");
      const isRecord = pathname.startsWith("/v1/");
      const body = isRecord ? JSON.stringify(records.find((each) => each.id === id)) : files[id];
      // Only the request for the file misbehaves; the record of the same part is answered
      // normally.
      if (!isRecord && MISBEHAVIOURS[id]) return MISBEHAVIOURS[id](response);
      response.writeHead(body ? 200 : 404).end(body);
    },
  );
  // Port 0 has the system pick a free one, which is known only once the server listens; both
  // scripts below have it written into them.
  await once(server.listen(0, "127.0.0.1"), "listening");
  const { port } = Object(server.address());

  const detour = join(folder, "detour.cjs");
  // The connection goes to the loopback address, but `servername` keeps the host that was asked
  // for, so the certificate is still checked against the real name.
  writeFileSync(
    detour,
    `const tls = require("node:tls"), { connect } = tls;
     tls.connect = (options, ...rest) => connect({ ...options, servername: options.host, host: "127.0.0.1", port: ${port} }, ...rest);`,
  );
  // Chromium's switch takes the base64 SHA-256 of the public key in its SPKI form, not a hash of
  // the whole certificate.
  const publicKey = new X509Certificate(readFileSync(cert)).publicKey.export({ type: "spki", format: "der" });
  const browser = join(folder, "browser");
  // Each pass takes the first argument off and puts it back at the end, so after a full round the
  // order is as before. Only a `--host-resolver-rules` option that is already there gets the extra
  // rule.
  writeFileSync(
    browser,
    `#!/bin/sh
     for option; do
       shift
       case $option in --host-resolver-rules=*) option="$option, MAP *.example 127.0.0.1:${port}";; esac
       set -- "$@" "$option"
     done
     exec "${findChromium()}" --no-proxy-server --ignore-certificate-errors-spki-list=${createHash("sha256").update(publicKey).digest("base64")} "$@"`,
    { mode: 0o755 },
  );
  return {
    /** The addresses that were asked for. */
    requests,
    /** The environment that leads the program's window here. */
    windowVariables: { CHROMIUM_PATH: browser },
    /** The environment that leads a Node program here. */
    variables: { NODE_EXTRA_CA_CERTS: cert, NODE_OPTIONS: `--require ${JSON.stringify(detour)}` },
    close(): void {
      // Comes first because `stalled` and `endless` keep their connections open, and
      // `server.close` would wait for them.
      server.closeAllConnections();
      server.close();
    },
  };
}
