/** The browser's private files, in memory. */
export class PrivateFolder {
  readonly kind = 'directory';
  private readonly folders = new Map<string, PrivateFolder>();
  private readonly files = new Map<string, File>();
  /** The content of each file that has been flushed: after a power failure, nothing else is left. */
  readonly flushed = new Map<string, string>();

  /**
   * The initial files exist but do not count as flushed.
   */
  constructor(contents: Record<string, string> = {}) {
    for (const [name, content] of Object.entries(contents)) this.put(name, content);
  }

  /**
   * A `File` cannot be modified, so a change replaces it as a whole. The fixed time of
   * modification makes results independent of the clock.
   */
  private put(name: string, content: BlobPart): void {
    this.files.set(name, new File([content], name, { lastModified: 500 }));
  }

  get names(): string[] {
    return [...this.files.keys()].sort();
  }

  /**
   * Creates a missing folder without being asked to, and returns the same object for this name
   * from then on.
   */
  async getDirectoryHandle(name: string): Promise<PrivateFolder> {
    if (!this.folders.has(name)) this.folders.set(name, new PrivateFolder());
    return this.folders.get(name)!;
  }

  private async read(name: string): Promise<File> {
    const file = this.files.get(name);
    if (!file) throw new DOMException(name, 'NotFoundError');
    return file;
  }

  /**
   * Without `create`, a missing name is rejected with the `NotFoundError` of `read`.
   */
  async getFileHandle(name: string, { create = false } = {}) {
    if (create && !this.files.has(name)) this.put(name, '');
    await this.read(name);
    return {
      kind: 'file',
      name,
      // Looks the name up at the time of the call, so an older handle returns newer content, and
      // fails once the file has been moved or removed.
      getFile: () => this.read(name),
      move: async (folder: PrivateFolder, newName: string) => {
        folder.put(newName, await this.read(name));
        this.files.delete(name);
      },
      createSyncAccessHandle: async () => {
        // Writing continues after the content that the file has at this moment.
        let content = await (await this.read(name)).text();
        return {
          write: (bytes: Uint8Array) => {
            content += new TextDecoder().decode(bytes);
            this.put(name, content);
            return bytes.length;
          },
          // `write` changes the visible file at once, but its text gets into `flushed` only here.
          flush: () => void this.flushed.set(name, content),
          close: () => {},
        };
      },
    };
  }

  async removeEntry(name: string): Promise<void> {
    await this.read(name);
    this.files.delete(name);
  }

  /**
   * Lists the files in the order of their names, without the folders.
   */
  async *entries() {
    for (const name of this.names) yield [name, await this.getFileHandle(name)] as const;
  }

  async *keys() {
    yield* this.names;
  }
}
