/// <reference types="vite/types/import-meta.d.ts" />

/** The build puts the file's text in this place. */
declare module '*?raw' {
  const text: string;
  export default text;
}
