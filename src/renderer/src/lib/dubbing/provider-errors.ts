export const INVALID_TRANSLATION = 'translation provider returned invalid output';

const ERROR_PAGES = [
  /error\s+5\d\d\s*\(server error\)/i,
  /that's an error[^]*please try again later/i,
  /^\s*<!doctype\s+html/i,
  /^\s*<html[\s>]/i,
];

/** Whether what should be a translation is the error page of the service that was to make it. */
export const isProviderErrorText = (value: unknown): boolean =>
  typeof value === 'string' && ERROR_PAGES.some((page) => page.test(value));
