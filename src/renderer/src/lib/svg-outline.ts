/** Of a mark that is one path: drawn by the page itself, it takes its size and colour like every other icon. */
export const outlineOf = (svg: string): string | undefined => / d="([^"]+)"/.exec(svg)?.[1];
