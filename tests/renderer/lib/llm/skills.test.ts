/*
 * Tries the ways in which the second skill can fall short: not ready, switched off, absent, or no
 * list at all.
 */
import { expect, test } from 'vitest';
import { agentFitSkillsReady } from '#page/lib/llm/skills.ts';
import type { LlmSkill } from '#shared/wire/language-models.ts';

test('dubbed lines are fitted by the backend only with both skills on and ready', () => {
  const skill = (id: string, ready = true, enabled = true) => ({ id, ready, enabled }) as LlmSkill;
  const translation = skill('cinematic_translation');
  const cases: [LlmSkill[] | undefined, boolean][] = [
    [[translation, skill('slot_fitting')], true],
    [[translation, skill('slot_fitting', false)], false],
    [[translation, skill('slot_fitting', true, false)], false],
    [[translation], false],
    [undefined, false],
  ];
  // Without a list the function gets undefined itself, not an object holding it.
  for (const [skills, ready] of cases) expect(agentFitSkillsReady(skills && { skills })).toBe(ready);
});
