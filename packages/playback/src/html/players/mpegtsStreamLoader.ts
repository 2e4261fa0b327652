import type Mpegts from 'mpegts.js';
import { describeFailure } from '../../log';

/**
 * Fetches the stream for mpegts.js. The loader in mpegts.js doesn't close the connection of a stalled stream,
 * and many accounts allow only one connection.
 */
export const createStreamLoader = ({
  BaseLoader,
  LoaderErrors,
  LoaderStatus,
}: typeof Mpegts): Mpegts.CustomLoaderConstructor =>
  class extends BaseLoader {
    readonly #seekHandler: Mpegts.SeekHandler;
    #request = new AbortController();

    constructor(seekHandler: Mpegts.SeekHandler) {
      super('abortable-fetch-loader');
      this.#seekHandler = seekHandler;
      this._needStash = true;
    }

    override open({ url }: Mpegts.MediaSegment, range: Mpegts.Range) {
      this.#request = new AbortController();
      const { signal } = this.#request;
      this._status = LoaderStatus.kConnecting;
      this.#read(url, range, signal).catch((error: unknown) => {
        if (signal.aborted) return;
        // `EARLY_EOF` makes the player request the missing rest of a film. After `EXCEPTION` it gives up.
        const hasBegun = this._status === LoaderStatus.kBuffering;
        this.#fail(hasBegun ? LoaderErrors.EARLY_EOF : LoaderErrors.EXCEPTION, -1, describeFailure(error));
      });
    }

    override abort() {
      this.#request.abort();
      this._status = LoaderStatus.kComplete;
    }

    override destroy() {
      this.abort();
      super.destroy();
    }

    async #read(address: string, range: Mpegts.Range, signal: AbortSignal) {
      const { url, headers } = this.#seekHandler.getConfig(address, range);
      const response = await fetch(url, { headers: { ...headers } as HeadersInit, signal });
      if (!response.ok || !response.body)
        return this.#fail(LoaderErrors.HTTP_STATUS_CODE_INVALID, response.status, response.statusText);
      const length = Number(response.headers.get('content-length'));
      if (length > 0) this.onContentLengthKnown(length);

      const reader = response.body.getReader();
      let received = 0;
      for (let chunk = await reader.read(); !signal.aborted; chunk = await reader.read()) {
        if (chunk.done) {
          this._status = LoaderStatus.kComplete;
          return this.onComplete(range.from, range.from + received - 1);
        }
        this._status = LoaderStatus.kBuffering;
        const start = range.from + received;
        received += chunk.value.byteLength;
        this.onDataArrival(chunk.value.slice().buffer, start, received);
      }
    }

    #fail(kind: string, code: number, msg: string) {
      this.#request.abort();
      this._status = LoaderStatus.kError;
      // `onError` takes one value of `LoaderErrors`, though its type asks for the whole object.
      this.onError(kind as unknown as Mpegts.LoaderErrors, { code, msg });
    }
  };
