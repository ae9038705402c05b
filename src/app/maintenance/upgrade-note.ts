import { waitAfter, type UpgradeNote } from './interruption';

/** The firmware versions that an instrument has reported. */
export interface ReportedVersions {
  readonly version: string;
  readonly dvlVersion: string;
}

/** Something that the application has noticed about the instrument of a note. */
export type Finding =
  /** The instrument is connected. Its versions are null until it has reported them. */
  { readonly versions: ReportedVersions | null } | 'restart' | 'factoryReset';

/** Whether the instrument is running the firmware on trial; undefined if its versions don't show this. */
function isOnTrial(
  note: UpgradeNote,
  { version, dvlVersion }: ReportedVersions,
  mayBeWriting: boolean,
): boolean | undefined {
  if (note.trialVersion !== note.previousVersion) {
    // A serial line can damage the version, which must not unlock an instrument that is still writing.
    return mayBeWriting ? version !== note.previousVersion : version === note.trialVersion;
  }
  // While the instrument is writing the DVL firmware, it reports the previous version of that firmware.
  if (mayBeWriting || note.trialDvlVersion === note.previousDvlVersion) return undefined;
  return dvlVersion === note.trialDvlVersion;
}

/**
 * Returns the note after a finding, or undefined if its advice has been followed.
 * @param at the time of the finding, as a value of `performance.now()`
 */
export function noteAfter(note: UpgradeNote, finding: Finding, at: number): UpgradeNote | undefined {
  const { interruption } = note;
  const mayBeWriting = at < note.waitEnd;
  if (interruption === 'notReset') return finding === 'factoryReset' ? undefined : note;
  if (finding === 'factoryReset') return note;
  // After writing its main firmware, the instrument restarts into the new version, which is then on trial.
  if (interruption === 'writingTalvane' && mayBeWriting) return note;
  if (finding === 'restart' || interruption === 'unchanged') return undefined;

  if (!finding.versions) return note;
  if (mayBeWriting && waitAfter(interruption) === 0) return note; // the versions are from before the upgrade
  const isStillOnTrial = isOnTrial(note, finding.versions, mayBeWriting);
  if (isStillOnTrial === false) return undefined;
  if (interruption !== 'restarting') return note;
  return isStillOnTrial ? { ...note, interruption: 'notConfirmed' } : undefined; // it has not restarted
}

/**
 * Returns the note about an upgrade that has ended early.
 * @param earlier the note that the instrument already had. If its firmware was on trial before the upgrade, it still is,
 *   and the next restart returns to the version before that.
 */
export function noteAfterUpgrade(note: UpgradeNote, earlier: UpgradeNote | undefined): UpgradeNote {
  if (!earlier) return note;
  if (note.interruption === 'unchanged') return earlier;
  const { previousVersion, previousDvlVersion } = earlier.interruption === 'notReset' ? note : earlier;
  return { ...note, previousVersion, previousDvlVersion };
}
