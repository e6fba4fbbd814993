/*
 * Sends a single question to the bridge and turns each way of failing into an error with a
 * readable sentence. `isPaired` builds on it and reads any failure as "no", so it never rejects.
 */
import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";

import { BRIDGE_URL } from "./bridge-address.ts";

type Answer = Readonly<Record<string, unknown>>;

/** Fails with the bridge's own sentence where that refuses. Without a body it only asks. */
export async function askBridge(route: string, body: object | null = null, token?: string): Promise<Answer> {
  // An empty object still counts as a body and makes a POST; only null makes a GET. Spreading null
  // adds no header.
  const headers = { ...bearer(token), ...(body && { "Content-Type": "application/json" }) };
  const request = body ? { method: "POST", headers, body: JSON.stringify(body) } : { headers };
  const response = await fetch(`${BRIDGE_URL}/v1/${route}`, request).catch(() => null);
  if (!response) throw new Error("The assistant bridge does not answer. Is it still running?");
  const answer: unknown = await response.json().catch(() => null);
  const fields = fieldsOf(answer);
  if (response.ok) return fields;
  // Without a sentence of its own, a refusal with status 500 reads "The assistant bridge answered
  // 500."
  throw new Error(isString(fields["error"]) ? fields["error"] : `The assistant bridge answered ${response.status}.`);
}

export const bearer = (token: string | undefined): Readonly<Record<string, string>> =>
  token === undefined ? {} : { Authorization: `Bearer ${token}` };

/** Whether the bridge is there and knows the page. */
export const isPaired = (token: string): Promise<boolean> =>
  askBridge("hello", null, token).then(
    ({ paired }) => paired === true,
    () => false,
  );
