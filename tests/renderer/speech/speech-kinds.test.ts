/*
 * Checks that a speech kind whose path has a workspace carries the functions chooseVoice and
 * reuseTake.
 */
import { expect, test } from 'vitest';
import { workspaces } from '#page/app/workspaces.ts';
import { speechKinds } from '#page/speech/speech-kinds.ts';

test('a workspace for a kind of voice can be given its voices and takes', () => {
  const present = Object.values(speechKinds).filter((kind) => workspaces.some(({ path }) => path === kind.path));
  // Without a known member, an empty list would pass the loop unchecked.
  expect(present).toContain(speechKinds.clone);
  for (const kind of present)
    expect(kind).toMatchObject({ chooseVoice: expect.any(Function), reuseTake: expect.any(Function) });
});
