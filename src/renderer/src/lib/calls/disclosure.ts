/** The first words of a call as they will be spoken: the backend fills its template by the same rule. */
export const renderDisclosure = (template: string, name?: string): string =>
  template.trim().replaceAll('{name}', () => name?.trim() || 'someone');
