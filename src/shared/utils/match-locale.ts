/** The supported code that a language tag such as "pt-BR" or "zh_HK" stands for. */
export function matchLocale<Code extends string>(
  tag: string | null | undefined,
  supported: readonly Code[],
): Code | undefined {
  if (!tag) return undefined;
  let locale: Intl.Locale;
  try {
    // Intl.Locale throws for an underscore, so "pt_BR" has to become "pt-BR" first.
    locale = new Intl.Locale(tag.trim().replaceAll('_', '-'));
  } catch {
    return undefined;
  }
  const find = (wanted: string) => supported.find((code) => code.toLowerCase() === wanted.toLowerCase());
  const exact = find(locale.baseName);
  if (exact) return exact;
  if (locale.language !== 'zh') return find(locale.language);
  // A script outweighs the region: "zh-Hans-HK" looks for "zh-CN", but "zh-HK", which names no
  // script, for "zh-TW". Bare "zh" looks for "zh-CN".
  const traditional = locale.script ? locale.script === 'Hant' : ['TW', 'HK', 'MO'].includes(locale.region ?? '');
  return find(traditional ? 'zh-TW' : 'zh-CN');
}
