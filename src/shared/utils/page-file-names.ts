/**
 * Which files of the page's folder may answer a path, the best one first; none for a path that can't be read. Whatever
 * stands in the path, they lie inside the folder.
 */
export function pageFileNames(path: string): string[] {
  let decoded: string;
  try {
    decoded = decodeURIComponent(path);
  } catch {
    return [];
  }
  if (decoded.includes('\0')) return [];
  const steps: string[] = [];
  for (const step of decoded.split(/[/\\]/)) {
    if (step === '..') steps.pop();
    else if (step !== '' && step !== '.') steps.push(step);
  }
  const name = steps.join('/');
  // A path without an extension is one of the page's own routes.
  return /[^/]\.[^/.]*$/.test(name) ? [name] : [name, 'index.html'];
}
