/** Puts the focus on what the library lists, once that shows. */
export const focusLibrary = (): void =>
  void requestAnimationFrame(() =>
    document.querySelector<HTMLElement>('[data-variant=library] [role=tabpanel][tabindex="0"]')?.focus(),
  );
