/** Repeats the page's styles with classes in place of the pointer's and the keyboard's states, to show those at rest. */
export function installStateClasses(): void {
  const rules = [...document.styleSheets].flatMap((sheet) => [...sheet.cssRules].map((rule) => rule.cssText));
  const style = document.createElement('style');
  style.textContent = rules
    .join('\n')
    .replace(/(?<!\\):hover\b/g, '.is-hover')
    .replace(/(?<!\\):active\b/g, '.is-active')
    .replace(/(?<!\\):focus-visible\b/g, '.is-focus');
  document.head.append(style);
}
