/*
 * Offers ten pictures for a voice by painting colour gradients with ffmpeg; nothing is searched
 * for. One run writes all of them to the folder of the call, and they are read back as base64.
 */
import { randomInt } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import * as routes from '#shared/wire/routes/profile-images.ts';
import { serve } from '../http/serve.ts';
import { runTool } from '../media/run.ts';
import { say } from '../texts.ts';

const PICTURES = 10;
const SHAPES = ['spiral', 'radial', 'linear', 'circular'];

/**
 * Picture 4 gets 3 + 4 % 3 = 4 colours and SHAPES[0], a spiral. The random seed makes each search
 * paint new pictures.
 */
const painting = (i: number) =>
  `gradients=s=384x384:n=${3 + (i % 3)}:type=${SHAPES[i % SHAPES.length]}:seed=${randomInt(2 ** 31)}`;

export const profileImages = serve(routes, {
  search: async ({ signal, folder }) => {
    const place = await folder();
    const paths = Array.from({ length: PICTURES }, (_, i) => join(place, `${i}.jpg`));
    const paint = paths.flatMap((_, i) => ['-f', 'lavfi', '-i', painting(i)]);
    // Output i takes its picture from input i. The gradient source has no end of its own, so
    // '-frames:v 1' is what lets ffmpeg finish.
    const save = paths.flatMap((path, i) => ['-map', `${i}:v`, '-frames:v', '1', '-q:v', '3', path]);
    await runTool('ffmpeg', ['-v', 'error', ...paint, ...save], { signal, seconds: 30 });
    const pictures = await Promise.all(paths.map((path) => readFile(path, 'base64')));
    return {
      painted: true,
      images: pictures.map((data, i) => ({ title: say('Colours {{number}}', { number: i + 1 }), data })),
    };
  },
});
