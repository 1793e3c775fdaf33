export interface FileFacts {
  exists: boolean;
  /** In bytes; 0 when unknown. */
  size: number;
  /** When it was last written; 0 when unknown. */
  modifiedAt: number;
}

export interface FileUpload {
  headers: Record<string, string>;
  mimeType: string;
  signal?: AbortSignal;
}

export interface UploadAnswer {
  status: number;
  body: string;
}
