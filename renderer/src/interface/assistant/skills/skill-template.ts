/** What a new project skill starts from. */
export const newSkillTemplate = (id = "my-skill"): string => `---
id: ${id}
name: My skill
description: What this workflow is for, in one sentence.
version: 1
scope: project
tags: [workflow]
---

# My skill

Steps the assistant should follow, the checks it must pass before it is done.
`;
