/** A repository's id as the parts of an address. */
export const modelPath = (repoId: string) => {
  const [owner = '', name = ''] = repoId.split('/');
  return { owner, name };
};
