/*
 * Checks the texts of the built-in skills against the real schema of methods, so that a renamed
 * method or parameter fails here. Each skill is one case: first the method names in its prose,
 * then its mentions of other skills, then its JSON examples.
 */
import { expect, it } from "vitest";

import { validateSchema } from "#foundation/basics/json-schema/validate-schema.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { SCHEMA_DOCUMENT } from "#interface/agent-api/contract/schema-document.ts";
import { builtInSkills } from "#interface/assistant/skills/built-in-skills.ts";
import { installModules } from "#store/modules/install-modules.ts";

import { CORE_MODULES } from "./core-modules.ts";

registerDocumentModel();
installModules(CORE_MODULES);

const { methods, featureKinds, $defs } = SCHEMA_DOCUMENT;
/**
 * Looks at own properties only, so an inherited name such as "constructor" isn't taken for a
 * method.
 */
const isKnown = (method: string): boolean => Object.hasOwn(methods, method);
/** Texts also name fields of answers, such as "rebuild.ok". */
const areas = new Set(Object.keys(methods).map((method) => method.split(".", 1)[0]));

it.each(builtInSkills)("$id names methods that exist, with parameters that they take", ({ body, id }) => {
  const named = [...body.matchAll(/`([a-z]+(?:\.[a-zA-Z]+)+)`/g)].map(([, name = ""]) => name);
  // Reports a dotted name only if its first part is the area of some method, so a misspelt method
  // is caught and other dotted names pass.
  expect(named.filter((name) => areas.has(name.split(".", 1)[0]) && !isKnown(name))).toEqual([]);
  const skills = [...body.matchAll(/skill `([\w-]+)`/g)].map(([, name = ""]) => name);
  // A skill may not send the reader to itself or to one that doesn't exist.
  expect(skills.filter((name) => name === id || !builtInSkills.some((skill) => skill.id === name))).toEqual([]);

  for (const [, json = ""] of body.matchAll(/```json\n(.*?)```/gs)) {
    const { method, params, ...rest } = JSON.parse(json);
    // An example consists of `method` and `params`; any further key fails.
    expect(rest).toEqual({});
    expect(method).toSatisfy(isKnown);
    const problems = validateSchema(params, methods[method]?.params ?? { enum: [] }, { $defs }, method);
    // The parameters of a new feature depend on its kind, so they are checked on their own. An
    // unknown kind gets an empty `enum`, which no value satisfies; for other methods the empty
    // schema accepts anything.
    const stepSchema = method === "feature.create" ? (featureKinds[params.kind]?.params ?? { enum: [] }) : {};
    expect([...problems, ...validateSchema(params.params, stepSchema, { $defs }, params.kind)]).toEqual([]);
  }
});
