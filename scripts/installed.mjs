import { INSTALLED, layOutInstalled } from './build.mjs';
import { launch } from './launch.mjs';

await launch(INSTALLED, layOutInstalled);
