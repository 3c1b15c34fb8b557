/** The first words of a call as they are spoken. The page shows by the same rule what the backend will say. */
export const renderDisclosure = (template: string, name?: string): string =>
  template.trim().replaceAll('{name}', () => name?.trim() || 'someone');
