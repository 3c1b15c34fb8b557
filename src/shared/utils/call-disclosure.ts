/** Spoken where the person has written no first words of their own. */
export const USUAL_DISCLOSURE = 'Hello, this is an AI assistant calling on {name}’s behalf. This call may be recorded.';

/** The first words of a call as they are spoken. The page shows by the same rule what the backend will say. */
export const renderDisclosure = (template: string, name?: string): string =>
  template.trim().replaceAll('{name}', () => name?.trim() || 'someone');

/** Whether words are those of a template, whoever they name. */
export const followsDisclosure = (words: string, template: string): boolean =>
  template.split('{name}').every((part) => words.includes(part));

/** On whose behalf a call is. Only a voice of one's own has the name of somebody who exists. */
export const callerName = (
  userName: string | undefined,
  voice: { name: string; verified_own_voice: boolean | number } | undefined,
): string | undefined => userName?.trim() || (voice?.verified_own_voice ? voice.name : undefined);
