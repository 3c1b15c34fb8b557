/** The list in a language model's answer: models like to put a remark or a fence around what they were asked for. */
export function answeredList(answer: string): unknown[] | undefined {
  try {
    const list: unknown = JSON.parse(answer.slice(answer.indexOf('['), answer.lastIndexOf(']') + 1));
    return Array.isArray(list) ? list : undefined;
  } catch {
    return undefined;
  }
}
