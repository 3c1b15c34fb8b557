/** The path as it was sent and the query. No text a caller sends makes this fail, unlike the platform's own parser. */
export function readAddress(url = '/') {
  const mark = url.indexOf('?');
  return {
    path: mark < 0 ? url : url.slice(0, mark),
    query: new URLSearchParams(mark < 0 ? '' : url.slice(mark + 1)),
  };
}
