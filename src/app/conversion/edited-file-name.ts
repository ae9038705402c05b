/** Returns the name for an edited copy of a data file: "_edit" is inserted before all endings. */
export function editedFileName(name: string): { name: string; isDebugRecording: boolean } {
  const parts = name.split('.');
  if (parts.length === 1) return { name: `${name}_edit`, isDebugRecording: false };
  let isDebugRecording = false;
  for (let index = parts.length - 2; index >= 0; index--) {
    const part = parts[index];
    if (part === 'debug') isDebugRecording ||= parts[index + 1] === 'talvane';
    else if (part !== '199') {
      parts[index] += '_edit';
      return { name: parts.join('.'), isDebugRecording };
    }
  }
  return { name: '', isDebugRecording };
}
