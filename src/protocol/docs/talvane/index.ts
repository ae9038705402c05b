import { talvaneCommands } from '../../talvane/commands';
import { documentCommands } from '../document-commands';
import { actions } from './actions';
import { configuration } from './configuration';
import { information } from './information';
import { production } from './production';

export const talvaneCommandDocs = documentCommands(talvaneCommands, {
  ...actions,
  ...information,
  ...configuration,
  ...production,
});
