import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { HttpService } from './http-service.ts';

describe('The HTTP service', () => {
  const http = new HttpService();
  const send = vi.fn<HttpService['httpFetch']>();
  http.httpFetch = send;
  let warn: ReturnType<typeof vi.spyOn>;

  beforeEach(() => {
    vi.useFakeTimers();
    warn = vi.spyOn(console, 'warn').mockReturnValue();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.resetAllMocks();
  });

  it('asks for a URL once in 30 seconds, for all its instances, and again after a failure', async () => {
    const other = new HttpService();
    other.httpFetch = send;
    send.mockRejectedValueOnce(new Error('offline')).mockResolvedValue('a list');

    await expect(http.fetchWithCache('/rooms')).rejects.toThrow('offline');
    expect(await Promise.all([http.fetchWithCache('/rooms'), other.fetchWithCache('/rooms')])).toEqual([
      'a list',
      'a list',
    ]);
    expect(send).toHaveBeenCalledTimes(2);
    vi.advanceTimersByTime(30_000);
    await http.fetchWithCache('/rooms');
    expect(send).toHaveBeenCalledTimes(3);
  });

  it('never logs what it sends, which is signed', async () => {
    send.mockRejectedValue(new Error('offline'));

    await expect(http.fetch('/rpc', { method: 'POST', body: { signature: '0xsigned' } })).rejects.toThrow('offline');
    expect(send.mock.calls[0]![1]).toMatchObject({ data: { signature: '0xsigned' } });
    expect(JSON.stringify(warn.mock.calls)).toContain('/rpc');
    expect(JSON.stringify(warn.mock.calls)).not.toContain('signed');
  });
});
