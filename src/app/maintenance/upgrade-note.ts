import type { UpgradeNote } from './interruption';

/** Something that the application has noticed about the instrument of a note. */
export type Finding =
  /** The instrument is connected and runs this main firmware; undefined if its version is not known. */
  { readonly version: string | undefined } | 'restart' | 'factoryReset';

/**
 * Returns the note after a finding, or undefined if its advice has been followed.
 * @param now a value of `performance.now()`
 */
export function noteAfter(note: UpgradeNote, finding: Finding, now: number): UpgradeNote | undefined {
  const { interruption, previousVersion, trialVersion } = note;
  if (interruption === 'notReset') return finding === 'factoryReset' ? undefined : note;
  if (finding === 'factoryReset') return note;
  // After writing its main firmware, the instrument restarts into the new version, which is then on trial.
  if (interruption === 'writingTalvane' && now < note.waitEnd) return note;
  if (finding === 'restart' || interruption === 'unchanged') return undefined;

  const { version } = finding;
  const canTell = trialVersion !== previousVersion;
  // A serial line can damage the version, which must not unlock an instrument that is still writing.
  const hasReturned =
    now < note.waitEnd ? version === previousVersion : version !== undefined && version !== trialVersion;
  if (canTell && hasReturned) return undefined;
  if (interruption !== 'restarting') return note;
  if (!canTell) return undefined;
  return version === undefined ? note : { ...note, interruption: 'notConfirmed' }; // it has not restarted
}

/**
 * Returns the note about an upgrade that has ended early.
 * @param earlier the note that the instrument already had. If its firmware was on trial before the upgrade, it still is,
 *   and the next restart returns to the version before that.
 */
export function noteAfterUpgrade(note: UpgradeNote, earlier: UpgradeNote | undefined): UpgradeNote {
  if (!earlier) return note;
  if (note.interruption === 'unchanged') return earlier;
  const { previousVersion } = earlier.interruption === 'notReset' ? note : earlier;
  return { ...note, previousVersion };
}
