/*
 * Speaks just enough of the X11 protocol, over the display's local socket, to read and set window
 * properties. Opening it connects, greets the display with the cookie from the authority file and
 * takes the root window from the answer. After that, each question is written as one packet and
 * its reply read off the same socket. Replies are matched to questions by order alone, so a caller
 * awaits each call before making the next.
 */
import { once } from "node:events";
import { readFile } from "node:fs/promises";
import { connect, type Socket } from "node:net";
import { homedir } from "node:os";
import { join } from "node:path";

/** Reads and sets the properties of windows on an X11 display, one request after the other. */
export interface X11Display {
  readonly rootWindow: number;
  getProperty(window: number, name: string): Promise<readonly number[]>;
  setProperty(window: number, name: string, type: string, values: readonly number[]): Promise<void>;
  close(): void;
}

const INTERN_ATOM = 16;
const CHANGE_PROPERTY = 18;
const GET_PROPERTY = 20;
const ANY_TYPE = 0;
/**
 * Counted in units of four bytes, as the request expects.
 */
const LONGEST_PROPERTY = 65_536;

const REPLY_HEAD_BYTES = 32;
const ERROR = 0;
const REPLY = 1;

/** Fails where there is no such display on this machine, or it refuses the program. */
export async function openX11Display(name: string): Promise<X11Display> {
  // ":0.1" gives "0", without the screen; "host:0" does not match, as only a local socket is
  // opened.
  const number = /^(?:unix)?:(\d+)/.exec(name)?.[1];
  if (number === undefined) throw new Error(`${name} is no display of this machine`);
  const socket = connect(`/tmp/.X11-unix/X${number}`);
  await once(socket, "connect");
  const rootWindow = await introduce(socket, await findCookie(number));

  const ask = async (question: Buffer): Promise<Buffer> => {
    socket.write(question);
    // Whatever is neither an error nor a reply is an event; its 32 bytes are dropped and the wait
    // goes on.
    for (;;) {
      const head = await read(socket, REPLY_HEAD_BYTES);
      if (head[0] === ERROR) throw new Error(`The display refused a request (${head[1]})`);
      // The field at byte 4 counts what follows the head in units of four bytes: 3 means 12 more
      // bytes.
      if (head[0] === REPLY) return Buffer.concat([head, await read(socket, 4 * head.readUInt32LE(4))]);
    }
  };
  const atoms = new Map<string, number>();
  const atom = async (text: string): Promise<number> => {
    // Byte 1 of the request stays zero, which has the display create an atom that it doesn't know
    // yet.
    const id = atoms.get(text) ?? (await ask(request(INTERN_ATOM, [text.length], text))).readUInt32LE(8);
    atoms.set(text, id);
    return id;
  };

  return {
    rootWindow,
    async getProperty(window, property) {
      const words = [window, await atom(property), ANY_TYPE, 0, LONGEST_PROPERTY];
      const reply = await ask(request(GET_PROPERTY, words));
      const count = reply.readUInt32LE(16);
      // Takes values of 32 bits, such as window numbers and process ids. A property that is not
      // set has a count of zero and gives an empty list.
      return Array.from({ length: count }, (_, index) => reply.readUInt32LE(REPLY_HEAD_BYTES + 4 * index));
    },
    async setProperty(window, property, type, values) {
      const words = [window, await atom(property), await atom(type), 32, values.length, ...values];
      // The display sends no reply to this request, so asking for one would wait in vain.
      socket.write(request(CHANGE_PROPERTY, words));
    },
    // Ending the socket still sends what was written before, such as a property set just now.
    close: () => void socket.end(),
  };
}

/**
 * Byte 0 holds the code, and bytes 2 and 3 the whole length in units of four bytes. Interning
 * "_NET_WM_PID", with 11 characters, takes 4 + 4 + 12 = 20 bytes, so the length is 5.
 */
function request(code: number, words: readonly number[], text = ""): Buffer {
  const bytes = Buffer.alloc(4 + 4 * words.length + padded(text.length));
  bytes.writeUInt8(code, 0);
  bytes.writeUInt16LE(bytes.length / 4, 2);
  for (const [index, word] of words.entries()) bytes.writeUInt32LE(word, 4 + 4 * index);
  bytes.write(text, 4 + 4 * words.length, "latin1");
  return bytes;
}

const padded = (length: number): number => Math.ceil(length / 4) * 4;

async function read(socket: Socket, length: number): Promise<Buffer> {
  // Asking the socket for zero bytes gives null, and the loop would then wait for data that may
  // not come.
  if (length === 0) return Buffer.alloc(0);
  for (;;) {
    const bytes: Buffer | null = socket.read(length);
    // An ended socket hands out whatever is left, which may be shorter than what was asked for.
    if (bytes?.length === length) return bytes;
    if (socket.readableEnded || socket.destroyed) throw new Error("The display has gone");
    await once(socket, "readable");
  }
}

interface Cookie {
  readonly name: Buffer;
  readonly data: Buffer;
}

/** Answers the root window of the first screen. */
async function introduce(socket: Socket, { name, data }: Cookie): Promise<number> {
  const hello = Buffer.alloc(12 + padded(name.length) + padded(data.length));
  hello.write("l"); // the least significant byte comes first
  hello.writeUInt16LE(11, 2); // the version
  hello.writeUInt16LE(name.length, 6);
  hello.writeUInt16LE(data.length, 8);
  name.copy(hello, 12);
  data.copy(hello, 12 + padded(name.length));
  socket.write(hello);

  const head = await read(socket, 8);
  const body = await read(socket, 4 * head.readUInt16LE(6));
  if (head[0] !== 1) throw new Error("The display refused the program");
  // Offsets count from the body, 8 bytes into the answer. The screens follow 32 fixed bytes, the
  // padded maker's name and 8 bytes for each format: a name of 20 and 7 formats put the root
  // window at 32 + 20 + 56 = 108.
  const [makerLength, formatCount] = [body.readUInt16LE(16), body.readUInt8(21)];
  return body.readUInt32LE(32 + padded(makerLength) + 8 * formatCount);
}

/** The file lists, for each display, what proves that a program may use it. */
async function findCookie(displayNumber: string): Promise<Cookie> {
  const none = { name: Buffer.alloc(0), data: Buffer.alloc(0) };
  // Without a readable file the greeting carries no cookie, and the display decides whether that
  // will do.
  const file = await readFile(process.env["XAUTHORITY"] ?? join(homedir(), ".Xauthority")).catch(() => none.data);
  let position = 0;
  // Each field is a big-endian length of two bytes and then its content. Every call moves the
  // position on, so the calls must follow the order in the file.
  const field = (): Buffer => {
    const start = position + 2;
    position = start + file.readUInt16BE(position);
    return file.subarray(start, position);
  };
  while (position < file.length) {
    position += 2; // the kind of address
    const [, number, name, data] = [field(), field().toString(), field(), field()];
    const isForDisplay = number === displayNumber || number === "";
    if (isForDisplay && name.toString() === "MIT-MAGIC-COOKIE-1") return { name, data };
  }
  return none;
}
