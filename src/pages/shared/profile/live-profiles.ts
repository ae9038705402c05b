import type { Instrument } from '../../../device';
import { useLiveSamples } from '../live-samples';
import { createProfileSampler, type ProfileClass } from './profile-samples';

/** Delivers every profile of a record class. Profiles with the same cells fit into one dashboard. */
export function useLiveProfiles(dataStore: Instrument['dataNew'], className: ProfileClass, dataName: string) {
  return useLiveSamples(dataStore, {
    className,
    samplesOf: createProfileSampler(),
    axisOf: ({ range }) => range,
    loadFailure: `Could not load ${dataName} data`,
    updateFailure: `Could not update ${dataName} data`,
  });
}
