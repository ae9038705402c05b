/** What the browser can do with files besides, and the DOM's types lack. */
interface FileSystemFileHandle {
  remove(): Promise<void>;
  /** Of a private file. */
  move(folder: FileSystemDirectoryHandle, name: string): Promise<void>;
  /** Of a private file, and in a worker alone. */
  createSyncAccessHandle(): Promise<FileSystemSyncAccessHandle>;
}

interface FileSystemSyncAccessHandle {
  /** Writes less where the disk is full, or fails. */
  write(bytes: Uint8Array): number;
  truncate(size: number): void;
  flush(): void;
  close(): void;
}
