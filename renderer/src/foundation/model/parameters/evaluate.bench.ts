/*
 * Measures evaluating a long chain of dependent parameters against taking the same list to JSON
 * and back, once with each parameter after those it reads and once the other way round.
 */
import { expect, test } from "vitest";

import { compare } from "#test/support/bench/measure.ts";
import { report } from "#test/support/bench/report.ts";

import { evaluateParameters } from "./evaluate.ts";
import type { Parameter } from "./parameter.ts";

test("1,000 parameters that depend on one another", () => {
  const parameters = Array.from({ length: 1000 }, (_, i): Parameter => {
    const parameter = { id: `param-${i}`, name: `width_${i}`, unit: "mm", value: 1 } as const;
    // Parameter 5 reads 4 and 2: one link makes the chain as deep as the list, the other makes
    // results be read again.
    return i === 0 ? parameter : { ...parameter, expression: `max(width_${i - 1}, width_${i >> 1}) + 1.5 mm` };
  });
  const reversed = parameters.toReversed();
  // Makes sure that the list evaluates at all, since a quick failure would be timed as a good
  // result.
  expect(evaluateParameters(reversed)).toMatchObject({ ok: true });

  // Copies, since the result is remembered with the list.
  for (const [order, list] of [
    ["in order", parameters],
    ["reversed", reversed],
  ] as const) {
    const [ours, json] = compare(
      () => evaluateParameters([...list]),
      () => JSON.parse(JSON.stringify(list)),
      51,
    );
    report({
      what: `1,000 parameters, ${order}`,
      ours: ours.median,
      reference: json.median,
      referenceIs: "to JSON and back",
      limit: 8,
      aim: 5,
    });
  }
});
