/*
 * Follows skills from their text to the agents that read them: parsing, the project's store with
 * its saver and validation, the API methods, and the mentions in a message. Most cases start from
 * the template of a new skill and change a line or the id, so the template itself has to stay
 * valid. The store is shared by the whole module and is emptied before each test, while the
 * built-in skills are the real ones, so some expectations depend on their ids and words.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";

import { ASSISTANT_SKILLS_FIELD } from "#foundation/model/assistant/skills-field.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { FIELD_CONTEXT } from "#foundation/model/document/validation-contexts.ts";
import { parseProjectFile } from "#foundation/model/project-file/read-project.ts";
import { serializeProject } from "#foundation/model/project-file/write-project.ts";

import { builtInSkills } from "./built-in-skills.ts";
import { parseSkill } from "./parse-skill.ts";
import { projectSkillActions, projectSkillsSaver, projectSkillStore } from "./project-skills.ts";
import { withSkillRequest } from "./skill-mentions.ts";
import { SKILL_METHODS } from "./skill-methods.ts";
import { newSkillTemplate } from "./skill-template.ts";

/**
 * Object() makes the result loosely typed, so that tests can read its properties. A misspelt
 * method gives an empty object instead of an error, because of the optional calls.
 */
const call = (method: string, params: object) => Object(SKILL_METHODS[method]?.handler?.({}, { ...params }, method));
const projectIds = () => projectSkillStore.getState().skills.map(({ id }) => id);
const withLine = (line: string) => newSkillTemplate().replace("tags: [workflow]", line);

registerDocumentModel();
beforeEach(() => projectSkillActions.replaceAll([]));

describe("a skill file", () => {
  it("is read with its quotes, lists and line ends", () => {
    // Covers single and double quotes, a comment, an empty line, a trailing comma in the list and
    // Windows line ends in one file.
    const text = newSkillTemplate("'a-1-b'")
      .replace("tags: [workflow]", '# none\n\ntags: ["x", y2, ]')
      .replaceAll("\n", "\r\n");
    const parsed = parseSkill(text, "project");
    expect(parsed).toMatchObject({ ok: true, skill: { id: "a-1-b", version: 1, tags: ["x", "y2"] } });
    // The stored text keeps everything but the carriage returns.
    expect(parsed.ok && parsed.skill.text).toBe(text.replaceAll("\r\n", "\n"));
  });

  // Messages are compared in order: problems of the frontmatter lines come first, then those of
  // the fields, then the body. The word "constructor" shows that a name found on every object
  // isn't taken for a known field. Of two scope lines the first one counts, so the last case has
  // no complaint about the scope's value.
  it.each([
    ["no front matter", ["The file must start with a --- frontmatter block."]],
    ["---\n---\nbody", ["The file must start with a --- frontmatter block."]],
    ["x".repeat(65_537), ["The skill is longer than 65536 characters."]],
    [withLine("tags:"), ['Tag "" is not a lower-case word.']],
    [withLine(" tags: x"), ['Frontmatter line 6: expected "key: value".']],
    [
      newSkillTemplate("a--b").replace("scope: project", "scope: built-in"),
      ['"id" must be lower-case words joined by hyphens.', '"scope" must be project.'],
    ],
    [
      "---\nid: [a]\nconstructor: 1\nversion: 1.5\nscope: project\nscope: project\n---",
      [
        'Unknown field "constructor".',
        'Field "scope" appears twice.',
        '"id" is required.',
        '"name" is required.',
        '"description" is required.',
        '"version" must be a whole number ≥ 1.',
        "The skill needs a Markdown body.",
      ],
    ],
  ])("reports everything that is wrong: %#", (text, errors) => {
    expect(parseSkill(text, "project")).toEqual({ ok: false, errors });
  });
});

describe("the skills of a project", () => {
  it("keep their order and their ids apart", () => {
    for (const id of ["one", "two"]) projectSkillActions.save(newSkillTemplate(id));
    // Saving under a new id with the old one given keeps the place in the list; a plain save would
    // append.
    projectSkillActions.save(newSkillTemplate("first"), "one");
    expect(projectIds()).toEqual(["first", "two"]);
    expect(() => projectSkillActions.save(newSkillTemplate("two"), "first")).toThrow('A skill "two" exists already.');
    expect(() => projectSkillActions.save(newSkillTemplate("maker-parts"))).toThrow(
      '"maker-parts" is a built-in skill; choose another id.',
    );
    // Two skills are there already, so the 62 saves from s3 to s64 fill the project to its limit
    // of 64.
    for (let count = 3; count <= 64; count += 1) projectSkillActions.save(newSkillTemplate(`s${count}`));
    expect(() => projectSkillActions.save(newSkillTemplate("more"))).toThrow("At most 64 skills.");
    // An edit still works in a full project, because the replaced skill isn't counted: 63 others
    // are below the limit.
    projectSkillActions.save(newSkillTemplate("second"), "two");
    expect(projectIds().slice(0, 2)).toEqual(["first", "second"]);
  });

  it("travel with its file, and what can't be used stays behind", () => {
    const onChange = vi.fn<() => void>();
    const stop = projectSkillsSaver.subscribe?.(onChange);
    projectSkillActions.save(newSkillTemplate("mine"));
    // One save must notify once, as the store is set a single time.
    expect(onChange).toHaveBeenCalledOnce();
    stop?.();
    expect(projectSkillsSaver.save()).toEqual({ fields: { assistantSkills: [{ text: newSkillTemplate("mine") }] } });
    // Just the first entry survives loading: the second has the id of a built-in skill, the third
    // repeats the first, and "BAD" breaks the rule of lower-case ids.
    const assistantSkills = ["mine", "maker-parts", "mine", "BAD"].map((id) => ({ text: newSkillTemplate(id) }));
    const project = { appVersion: "1", projectName: "Plate", features: [], createdAt: "2026-01-01" };
    projectSkillsSaver.load(parseProjectFile(serializeProject({ ...project, assistantSkills })));
    expect(projectIds()).toEqual(["mine"]);
    // Loading no project has to clear the skills of the former one.
    projectSkillsSaver.load(null);
    expect(projectIds()).toEqual([]);
  });

  it.each([
    [{}, ": expected an array"],
    [Array.from({ length: 65 }, () => ({ text: "x" })), ": at most 64 skills"],
    [["x"], "[0]: expected an object"],
    [[{ text: "x" }, { text: "" }], "[1].text: expected the skill file text"],
  ])("refuse a broken file: %#", (value, problem) => {
    expect(() => ASSISTANT_SKILLS_FIELD.validate(value, FIELD_CONTEXT)).toThrow(
      `Invalid project file at assistantSkills${problem}`,
    );
  });
});

describe("agents", () => {
  it("find skills by their words, page by page", () => {
    projectSkillActions.save(newSkillTemplate("mine"));
    expect(call("skills.list", { scope: "project" })).toMatchObject({
      skills: [{ id: "mine" }],
      total: 1,
      nextCursor: null,
    });
    // Both words have to match, in whatever case they are written.
    expect(call("skills.list", { query: "THREADS fasteners" }).skills).toMatchObject([{ id: "maker-parts" }]);
    const total = builtInSkills.length + 1;
    // The page covers the indexes 1 and 2, so the next one starts at 3.
    expect(call("skills.list", { cursor: 1, limit: 2 })).toMatchObject({ total, nextCursor: 3 });
    // The project's skill is found at the last index, behind the built-in ones.
    expect(call("skills.list", { cursor: total - 1 })).toMatchObject({ skills: [{ id: "mine" }], nextCursor: null });
  });

  it("read a skill in pages that make up the whole", () => {
    const body = builtInSkills.find(({ id }) => id === "api-quickstart")?.body ?? "";
    let text = "";
    // Each round takes the offset that the last page named, and null ends the loop. The joined
    // pages must equal the body, so neither a gap nor an overlap would pass.
    for (let offset: number | null = 0; offset !== null;) {
      const page = call("skills.read", { id: "api-quickstart", offset });
      expect(page.text.length).toBeLessThanOrEqual(4096);
      text += page.text;
      offset = page.nextOffset;
    }
    expect(text).toBe(body);
    const { length } = body;
    expect(call("skills.read", { id: "api-quickstart", offset: length + 1 })).toMatchObject({
      text: "",
      offset: length,
    });
    expect(() => call("skills.read", { id: "Api-quickstart" })).toThrow('No skill "Api-quickstart"');
  });

  it("are told which skills a message asks for", () => {
    // "$Maker-Parts" counts in lower case and once, "5$maker" has no space before the sign, and
    // "$nothing" is no known skill. A line break before a mention does as well as a space.
    expect(withSkillRequest("Prompt", "$Maker-Parts for 5$maker or $nothing, then $maker-parts\n$printable-part")).toBe(
      "Prompt\n\nThe user asked for these skills: maker-parts, printable-part. Read each with skills_read before you start.",
    );
    expect(withSkillRequest("Prompt", "costs 5$printable-part")).toBe("Prompt");
  });
});
