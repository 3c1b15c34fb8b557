const API_BASE = '/api';

/** Some backend paths begin with "/api" themselves: they go out with it twice, and rightly so. */
export const apiPath = (path: string): string => `${API_BASE}${path.startsWith('/') ? '' : '/'}${path}`;

export const absoluteApiBase = (): string =>
  typeof window === 'undefined' ? API_BASE : new URL(API_BASE, location.href).href.replace(/\/+$/, '');
