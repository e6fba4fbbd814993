import { createHash, randomUUID } from "node:crypto";
import { once } from "node:events";
import { linkSync, mkdirSync, mkdtempSync, rmdirSync, rmSync, statSync, symlinkSync } from "node:fs";
import type { Server } from "node:net";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";

/** Where the running copy of the program listens; only one can have it at a time. */
export interface InstanceAddress {
  readonly path: string;
  /** Has the server listen there; answers false when another copy does, or did until it died. */
  claim(server: Server): Promise<boolean>;
  /** Names who has the address now, to tell later whether it is still the same. */
  occupant(): string | null;
  /** Frees the address of a copy that has died. */
  evict(occupant: string): void;
  release(): void;
}

export const instanceAddress = (dataFolder: string): InstanceAddress =>
  process.platform === "win32" ? pipeAddress(dataFolder) : socketAddress(dataFolder);

/** The system frees the name of a pipe when its owner dies. */
function pipeAddress(dataFolder: string): InstanceAddress {
  const path = `\\\\.\\pipe\\korvath-${createHash("sha256").update(dataFolder.toLowerCase()).digest("hex")}`;
  return {
    path,
    claim: (server) =>
      listen(server, path).then(
        () => true,
        () => false,
      ),
    occupant: () => null,
    evict: () => {},
    release: () => {},
  };
}

/** No eviction takes that long; whoever began it has died. */
const LONGEST_EVICTION_MS = 5000;

/** A socket is a file that its owner leaves behind when it dies. */
function socketAddress(dataFolder: string): InstanceAddress {
  const folder = shortPath(dataFolder);
  const path = join(folder, "instance");
  const listening = `${path}-${randomUUID().slice(0, 8)}`;
  let own: string | null = null;
  const evicting = `${path}-evicting`;
  return {
    path,
    async claim(server) {
      // Whoever finds a socket in place must also find it answering, so it is put there once it listens.
      if (!server.listening) await listen(server, listening);
      try {
        linkSync(listening, path);
      } catch (error) {
        if (error instanceof Error && "code" in error && error.code === "EEXIST") return false;
        throw error;
      }
      rmSync(listening);
      own = identityOf(path);
      return true;
    },
    occupant: () => identityOf(path),
    evict(occupant) {
      // Two starts at once might otherwise evict one another.
      try {
        mkdirSync(evicting);
      } catch {
        const begun = statSync(evicting, { throwIfNoEntry: false })?.mtimeMs ?? Infinity;
        if (Date.now() - begun > LONGEST_EVICTION_MS) rmSync(evicting, { recursive: true, force: true });
        return;
      }
      if (identityOf(path) === occupant) rmSync(path, { force: true });
      rmdirSync(evicting);
    },
    release() {
      if (own !== null && identityOf(path) === own) rmSync(path);
      if (folder !== dataFolder) rmSync(dirname(folder), { recursive: true });
    },
  };
}

function identityOf(path: string): string | null {
  const stats = statSync(path, { bigint: true, throwIfNoEntry: false });
  return stats ? `${stats.ino} ${stats.mtimeNs}` : null;
}

/** The path of a socket may be about 100 bytes long. */
const LONGEST_FOLDER_BYTES = 70;

function shortPath(folder: string): string {
  if (Buffer.byteLength(folder) <= LONGEST_FOLDER_BYTES) return folder;
  const link = join(mkdtempSync(join(tmpdir(), "korvath-")), "data");
  symlinkSync(folder, link);
  return link;
}

async function listen(server: Server, path: string): Promise<void> {
  server.listen(path);
  await once(server, "listening");
}
