/** Files dropped where nothing takes them would open in a window of the browser. */
export function installFileDropGuard(): void {
  for (const type of ['dragenter', 'dragover', 'drop'] as const)
    window.addEventListener(type, (event) => {
      if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = 'none';
    });
}
