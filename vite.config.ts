import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';
import { notePackages } from './scripts/package/note-packages.ts';
import { OLDEST_BROWSER, OLDEST_GUEST_BROWSERS } from './src/shared/config/oldest-browser.ts';
import { outsideAddresses } from './src/shared/config/outside-addresses.ts';

const OWN = "'self'";
const { repository } = outsideAddresses;
/**
 * What the page may load and reach: itself, the machine's own services, and on the net only the count of stars and found
 * films.
 */
const CONTENT_POLICY = {
  'default-src': [OWN],
  'script-src': [OWN],
  'style-src': [OWN, "'unsafe-inline'"],
  'font-src': [OWN, 'data:'],
  'img-src': [OWN, 'blob:', 'data:'],
  'media-src': [OWN, 'blob:', 'data:'],
  'worker-src': [OWN, 'blob:'],
  'connect-src': [
    OWN,
    'blob:',
    'ws:',
    'http://localhost:*',
    'http://127.0.0.1:*',
    ...(repository ? [new URL(repository.facts).origin] : []),
  ],
  // The player of the films that the gallery finds.
  'frame-src': ['https://www.youtube-nocookie.com'],
};

/** Only the built page has it: the development server puts scripts of its own into the document. */
const contentPolicy: Plugin = {
  name: 'content-policy',
  apply: 'build',
  transformIndexHtml: () => {
    const content = Object.entries(CONTENT_POLICY)
      .map(([directive, sources]) => [directive, ...sources].join(' '))
      .join('; ');
    return [{ tag: 'meta', attrs: { 'http-equiv': 'Content-Security-Policy', content }, injectTo: 'head-prepend' }];
  },
};

/** The application waits for what is stored; the browser fetches and compiles it meanwhile. */
const startPreload: Plugin = {
  name: 'start-preload',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler: (_, { bundle = {} }) => {
      const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
      const start = chunks.find(({ facadeModuleId }) => facadeModuleId?.endsWith('/src/start.tsx'));
      const shared = start?.imports.filter((name) => !chunks.some((one) => one.isEntry && one.fileName === name)) ?? [];
      const link = (attrs: Record<string, string | boolean>) => ({ tag: 'link', attrs, injectTo: 'head' as const });
      return [
        ...(start ? [start.fileName, ...shared] : []).map((file) =>
          link({ rel: 'modulepreload', crossorigin: true, href: `./${file}` }),
        ),
        // Else it would be asked for only when the scripts are there, and hold them back.
        ...[...(start?.viteMetadata?.importedCss ?? [])].map((file) =>
          link({ rel: 'stylesheet', crossorigin: true, href: `./${file}` }),
        ),
        // Else the first texts are laid out in a font of the system, which has to be found, and then once more.
        ...Object.keys(bundle)
          .filter((file) => /\/inter-latin-wght-normal-[^/]*\.woff2$/.test(file))
          .map((file) =>
            link({ rel: 'preload', as: 'font', type: 'font/woff2', crossorigin: true, href: `./${file}` }),
          ),
      ];
    },
  },
};

/**
 * The media kit runs on every frame for as long as the window is open, which keeps a processor from resting. Here each
 * of its jobs turns by itself, while there is one.
 */
const quietMediaKit: Plugin = {
  name: 'quiet-media-kit',
  apply: 'build',
  transform: {
    filter: { id: /@vidstack\/react\/prod\/chunks/, code: 'function processJobs()' },
    handler: (code) =>
      code.replace(/if \(!IS_SERVER\) (?=\{\s*function processJobs\(\))/, 'if (false) ').replace(
        'rafJobs.add(job);',
        `rafJobs.add(job);
          requestAnimationFrame(function turn() {
            if (!rafJobs.has(job)) return;
            requestAnimationFrame(turn);
            job();
          });`,
      ),
  },
};

export default defineConfig({
  root: 'src/renderer',
  base: './',
  plugins: [react(), tailwindcss(), contentPolicy, startPreload, quietMediaKit, notePackages],
  build: {
    outDir: '../../dist/page',
    emptyOutDir: true,
    target: [OLDEST_BROWSER, ...OLDEST_GUEST_BROWSERS],
    chunkSizeWarningLimit: 1000,
    rolldownOptions: { checks: { moduleLevelDirective: false } },
  },
});
