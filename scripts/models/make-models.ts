// Makes the models that the page shows: node scripts/run-ts.mjs scripts/models/make-models.ts
import { gear } from './gear';
import { writeModel } from './gltf-file';
import { magnet } from './magnet';
import { talvane } from './talvane';

writeModel('public/models/talvane', talvane());
writeModel('public/models/gear/scene', gear());
writeModel('public/models/magnet/magnet', magnet());
