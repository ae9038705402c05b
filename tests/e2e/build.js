export { prepareBuild as default } from '../../scripts/prepare.mjs';
