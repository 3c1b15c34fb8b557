/** "Talk.final.mp4" is called "Talk.final". */
export const withoutEnding = (name: string): string => name.replace(/\.[^.]*$/, '');
