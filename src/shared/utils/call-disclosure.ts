/** The first words of a call as they are spoken. The page shows by the same rule what the backend will say. */
export const renderDisclosure = (template: string, name?: string): string =>
  template.trim().replaceAll('{name}', () => name?.trim() || 'someone');

/** On whose behalf a call is. Only a voice of one's own has the name of somebody who exists. */
export const callerName = (
  userName: string | undefined,
  voice: { name: string; verified_own_voice: boolean | number } | undefined,
): string | undefined => userName?.trim() || (voice?.verified_own_voice ? voice.name : undefined);
