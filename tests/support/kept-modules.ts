import { ServerResponse } from 'node:http';
import type { Plugin } from 'vite';
import type {} from 'vitest/node';

const FOR_GOOD = 'max-age=31536000,immutable';
const INLINE_MAP = '\n//# sourceMappingURL=data:application/json;base64,';

function withoutMap(code: string): string {
  const start = code.lastIndexOf(INLINE_MAP);
  return start < 0 ? code : code.slice(0, start);
}

/**
 * Every test file loads the page anew, some hundred modules, from the one server that all browsers wait for. In a run
 * that ends by itself no module changes: a browser keeps what it has instead of asking for each whether it is still the
 * same. Source maps, most of what is sent, stay behind: the test runner reads them on its own side. A module that a test
 * replaces comes through all the same: the browser passes its cache over while there is one.
 */
export function keepModules(): Plugin {
  let watching = true;
  return {
    name: 'keep-modules',
    configureVitest: ({ vitest }) => void (watching = vitest.config.watch),
    configureServer({ middlewares }) {
      if (watching) return;
      middlewares.use((request, response, next) => {
        const url = request.url ?? '';
        if (url.startsWith('/__vitest')) return next();
        // For packages the test runner has set its own word and lets no later one through.
        if (/[?&]v=/.test(url)) ServerResponse.prototype.setHeader.call(response, 'Cache-Control', FOR_GOOD);
        const setHeader = response.setHeader.bind(response);
        response.setHeader = (name, value) =>
          setHeader(name, name === 'Cache-Control' && value === 'no-cache' ? FOR_GOOD : value);
        const end = response.end.bind(response) as (content?: unknown) => typeof response;
        response.end = (content?: unknown) => end(typeof content === 'string' ? withoutMap(content) : content);
        next();
      });
    },
  };
}
