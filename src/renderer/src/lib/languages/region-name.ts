/** The name of a country or region in the interface's language. */
export function regionName(region: string, interfaceLanguage: string): string {
  try {
    return new Intl.DisplayNames([interfaceLanguage, 'en'], { type: 'region' }).of(region) ?? region;
  } catch {
    return region;
  }
}
