/**
 * Returns a listener for both events of the Enter key in a form: as in other forms, Enter on a checkbox sends the form. Quasar
 * would tick the checkbox, as the space bar does.
 */
export function sendFromCheckbox(send: () => unknown) {
  return (event: KeyboardEvent): void => {
    if (!(event.target as Element).matches('[role="checkbox"]')) return;
    event.stopPropagation();
    if (event.type === 'keydown' && !event.repeat) send();
  };
}
