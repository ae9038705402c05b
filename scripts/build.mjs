// npm run build: the page and the host process into dist/, unless they are there already.
import { prepareBuild } from './prepare.mjs';

prepareBuild();
