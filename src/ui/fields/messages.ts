/** The other languages use the English texts until there are translations. */
function inEveryLanguage<Texts>(english: Texts): Record<'en' | 'es' | 'ja' | 'pt' | 'zh', Texts> {
  // The languages share one object. A translation has to replace the whole entry of its language,
  // because a text changed in place would change in all of them.
  return { en: english, es: english, ja: english, pt: english, zh: english };
}

/**
 * `valueLabel` is filled in when the text is shown: "depth" gives "Min depth".
 */
export const numberRangeMessages = inEveryLanguage({ min: 'Min {valueLabel}', max: 'Max {valueLabel}' });

export const fieldMessages = inEveryLanguage({
  fields: {
    dateTime: {
      invalid: 'Enter a valid date and time.',
      openPicker: 'Open date and time picker',
    },
    number: { invalid: 'Enter one number, such as 1.5' },
  },
});

export const timestampRangeMessages = inEveryLanguage({ startTime: 'Start time', endTime: 'End time' });
