/** Up to two letters that stand for a person or an account; of a mail address only the first. */
export function initials(name: string): string {
  const words = name.includes('@') ? [name.trim()] : name.trim().split(/\s+/);
  return words
    .slice(0, 2)
    .map((word) => Array.from(word)[0] ?? '')
    .join('')
    .toUpperCase();
}
