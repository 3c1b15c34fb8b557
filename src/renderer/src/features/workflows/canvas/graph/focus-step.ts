/** Gives the focus to a step's card. */
export function focusStep(id: string | undefined): void {
  if (id) document.querySelector<HTMLElement>(`.react-flow__node[data-id="${CSS.escape(id)}"]`)?.focus();
}
