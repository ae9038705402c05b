import { shallowRef } from 'vue';
import { createPerInstrumentStorage } from '../../core';
import type { InstrumentConfig } from '../types';
import { isInCategories, type Categories } from './save-categories';
import type { SettingsGroupName } from './settings-types';

type Values = Readonly<Record<string, unknown>>;
type Groups = Readonly<Record<string, Values | undefined>>;

/** Members of settings groups. */
export type Members = { readonly [Group in SettingsGroupName]?: readonly string[] };

/** All settings that a SAVE with these categories keeps. */
export function membersIn(categories: Categories, inUse: InstrumentConfig): Members {
  const groups = Object.entries(inUse).filter(([name]) => isInCategories(name, categories));
  return Object.fromEntries(groups.map(([name, group]) => [name, Object.keys(group)]));
}

/** What START saves by itself: the compass calibration alone is left to the user. */
export const savedByStart: Categories = { config: true, communication: true, mission: true };

/** What was saved where others are in use: settings stay unsaved when a link or the application ends. */
const savedNotes = createPerInstrumentStorage<Groups>('talvaneSavedSettings');

/** They are not kept. No form shows them, so nobody misses them. */
const isSecret = (member: string) => member === 'password';

/**
 * What an instrument has saved. It can't be asked for that: it counts as what the instrument uses, except where a
 * command has changed that and no SAVE has followed.
 */
export class SavedSettings {
  readonly #exceptions = shallowRef<Groups>({});
  #serialNumber?: number;
  /** Saved before anybody knew which instrument this is. */
  readonly #savedEarlier: Categories[] = [];
  #hasRestarted = false;
  /** Of the measurement that runs, or finishes. */
  #isStartNoted = false;

  /** Once it is known which instrument this is. */
  recall(serialNumber: number): void {
    if (this.#serialNumber === serialNumber) return;
    this.#serialNumber = serialNumber;
    this.#exceptions.value = savedNotes.of(serialNumber) ?? {};
    for (const categories of this.#savedEarlier.splice(0)) this.noteSaved(categories);
  }

  /** All settings, as the instrument will use them after its next start. */
  over(inUse: InstrumentConfig): InstrumentConfig {
    const groups = Object.entries(this.#exceptions.value).map(([name, values]) => [
      name,
      { ...(inUse as Groups)[name], ...values },
    ]);
    return { ...inUse, ...Object.fromEntries(groups) };
  }

  /**
   * Before a command that may change these members: what was saved stays so.
   * @returns takes it back, for a command that was refused
   */
  hold(inUse: InstrumentConfig, members: Members): () => void {
    this.#hasRestarted = false; // what it settled can't be told from this any more, but by the values
    const before = this.#exceptions.value;
    const groups = Object.entries(members).map(([name, wanted]) => {
      const values = (inUse as Groups)[name];
      const held = wanted.filter((member) => !isSecret(member)).map((member) => [member, values?.[member]]);
      return [name, { ...Object.fromEntries(held), ...before[name] }];
    });
    this.#set({ ...before, ...Object.fromEntries(groups) });
    return () => this.#set(before);
  }

  /** After a SAVE: what is used is saved. */
  noteSaved(categories: Categories): void {
    if (this.#serialNumber === undefined) this.#savedEarlier.push(categories);
    const rest = Object.entries(this.#exceptions.value).filter(([name]) => !isInCategories(name, categories));
    this.#set(Object.fromEntries(rest));
  }

  /**
   * A measurement saves by itself what it begins with. What is set while it finishes is not among that, so this is
   * noted before such a change, or at the end.
   */
  noteMeasurement(isOver: boolean): void {
    if (!this.#isStartNoted) this.noteSaved(savedByStart);
    this.#isStartNoted = !isOver;
  }

  /** The instrument uses what it has saved. What that is, the next reading tells. */
  noteRestart(): void {
    this.#hasRestarted = true;
    this.#keep({});
  }

  /** After a reading: what is used as it was saved is no exception any more. */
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
    savedNotes.keep(this.#serialNumber, isEmpty ? undefined : exceptions);
  }
}
