/** File functions of the browser that are missing in the DOM's types. */
interface FileSystemFileHandle {
  remove(): Promise<void>;
  /** Only available for a private file. */
  move(folder: FileSystemDirectoryHandle, name: string): Promise<void>;
  /** Only available for a private file, and only in a worker. */
  createSyncAccessHandle(): Promise<FileSystemSyncAccessHandle>;
}

interface FileSystemSyncAccessHandle {
  /** Writes less where the disk is full, or fails. */
  write(bytes: Uint8Array): number;
  truncate(size: number): void;
  flush(): void;
  close(): void;
}
