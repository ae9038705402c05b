import { shallowRef } from 'vue';
import { createPerInstrumentStorage } from '../../core';
import { isInCategories, type Categories } from './save-categories';
import type { ConfigName, InstrumentConfig } from './settings-types';

type Values = Readonly<Record<string, unknown>>;
type Groups = Readonly<Record<string, Values | undefined>>;

/** Members of settings groups. */
export type Members = { readonly [Group in ConfigName]?: readonly string[] };

/** Returns all settings that a SAVE with these categories saves. */
export function membersIn(categories: Categories, inUse: InstrumentConfig): Members {
  const groups = Object.entries(inUse).filter(([name]) => isInCategories(name, categories));
  return Object.fromEntries(groups.map(([name, group]) => [name, Object.keys(group)]));
}

/** The categories that START saves automatically: all except for the compass calibration. */
export const savedByStart: Categories = { config: true, communication: true, mission: true };

/** The saved values of unsaved settings. They are stored, since settings stay unsaved after a disconnect or a new start. */
const savedNotes = createPerInstrumentStorage<Groups>('talvaneSavedSettings');

/** Secret members are neither stored nor compared. No form shows them, so they are not needed. */
export const isSecret = (member: string) => member === 'password';

/**
 * The saved settings of an instrument, which can't be read. They are assumed to be the current settings, except for settings
 * that a command has changed without a later SAVE.
 */
export class SavedSettings {
  readonly #exceptions = shallowRef<Groups>({});
  /** Counts the calls of `noteRestart`. */
  readonly restarts = shallowRef(0);
  #serialNumber?: number;
  /** Categories that were saved before the serial number was known. */
  readonly #savedEarlier: Categories[] = [];
  #hasRestarted = false;
  /** Whether the start of the running or finishing measurement has been taken into account. */
  #isStartNoted = false;

  /** Called when the serial number is known. */
  recall(serialNumber: number): void {
    if (this.#serialNumber === serialNumber) return;
    this.#serialNumber = serialNumber;
    this.#exceptions.value = savedNotes.get(serialNumber) ?? {};
    for (const categories of this.#savedEarlier.splice(0)) this.noteSaved(categories);
  }

  /** Returns all settings that the instrument will use after its next restart. */
  over(inUse: InstrumentConfig): InstrumentConfig {
    const groups = Object.entries(this.#exceptions.value).map(([name, values]) => [
      name,
      { ...(inUse as Groups)[name], ...values },
    ]);
    return { ...inUse, ...Object.fromEntries(groups) };
  }

  /**
   * Called before a command that may change these members, to remember their saved values.
   * @returns a function that undoes this, for a refused command
   */
  hold(inUse: InstrumentConfig, members: Members): () => void {
    this.#hasRestarted = false; // the restart no longer explains the current values
    const before = this.#exceptions.value;
    const groups = Object.entries(members).map(([name, wanted]) => {
      const values = (inUse as Groups)[name];
      const held = wanted.filter((member) => !isSecret(member)).map((member) => [member, values?.[member]]);
      return [name, { ...Object.fromEntries(held), ...before[name] }];
    });
    this.#set({ ...before, ...Object.fromEntries(groups) });
    return () => this.#set(before);
  }

  /** Called after a SAVE: the current settings are now saved. */
  noteSaved(categories: Categories): void {
    if (this.#serialNumber === undefined) this.#savedEarlier.push(categories);
    const rest = Object.entries(this.#exceptions.value).filter(([name]) => !isInCategories(name, categories));
    this.#set(Object.fromEntries(rest));
  }

  /**
   * Takes into account that a measurement saves the settings with which it starts. Called before settings are changed while it
   * is finishing, and at its end.
   */
  noteMeasurement(isOver: boolean): void {
    if (!this.#isStartNoted) this.noteSaved(savedByStart);
    this.#isStartNoted = !isOver;
  }

  /** After a restart, the instrument uses its saved settings. Reading them again shows their values. */
  noteRestart(): void {
    this.restarts.value += 1;
    this.#hasRestarted = true;
    this.#keep({});
  }

  /** Called after the settings have been read. Forgets each remembered saved value that equals the current value. */
  noteRead(inUse: InstrumentConfig): void {
    const exceptions = this.#hasRestarted ? {} : this.#exceptions.value;
    this.#hasRestarted = false;
    const groups = Object.entries(exceptions).map(([name, values = {}]) => {
      const used = (inUse as Groups)[name];
      return [
        name,
        Object.fromEntries(Object.entries(values).filter(([key, value]) => used?.[key] !== value)),
      ];
    });
    this.#set(Object.fromEntries(groups.filter(([, values]) => Object.keys(values).length > 0)));
  }

  #set(exceptions: Groups): void {
    this.#exceptions.value = exceptions;
    this.#keep(exceptions);
  }

  #keep(exceptions: Groups): void {
    if (this.#serialNumber === undefined) return;
    const isEmpty = Object.keys(exceptions).length === 0;
    savedNotes.set(this.#serialNumber, isEmpty ? undefined : exceptions);
  }
}
