import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { startWorld } from '../../../../../test/world.ts';

const { sandbox, brand, builder, issuer, chain } = await startWorld();
const newReader = () => builder.fromRandomMnemonic()['services'].details;
const { watch: content } = brand.products;
const { name: _, ...nameless } = content;

interface Certificate {
  id: number;
  passphrase: string;
}
const read = ({ id, passphrase }: Certificate, languages?: string[], details = newReader()) =>
  details.getCertificateContent({
    certificateId: id,
    passphrase,
    query: { content: true, advanced: { languages } },
  });

describe('The content of a certificate', () => {
  it('comes from the issuer’s server, in the reader’s language and in order', async () => {
    const medias = [3, 1, 2].map((order) => ({ ...content.medias[0]!, order }));
    const certificate = await brand.mint({ content: { ...content, medias } });

    const summary = await read(certificate, ['fr-CH']);
    const { data, raw, ...checks } = summary;

    const imprint = await chain.read('smartAsset', 'tokenImprint', [certificate.id]);
    expect(checks).toEqual({ imprint, isRawAuthentic: true, isAuthentic: true });
    expect(data).toMatchObject({ model: 'Cadran vert', medias: [{ order: 1 }, { order: 2 }, { order: 3 }] });
    expect(raw).toMatchObject({ model: 'Green dial', medias: [{ order: 3 }, { order: 1 }, { order: 2 }] });
    expect(() => Object.assign(raw!.medias![0]!, { order: 1 })).toThrow();
    expect(Object.keys(summary)).toEqual(['imprint', 'data', 'isRawAuthentic', 'isAuthentic', 'raw']);
  });

  it('is the latest update, and is not authentic when its imprint differs from the chain’s', async () => {
    const certificate = await brand.mint();
    await brand.update(certificate, { ...content, name: 'Serviced' });
    expect(await read(certificate)).toMatchObject({ data: { name: 'Serviced' }, isAuthentic: true });

    const forged = await brand.mint({ served: { ...content, name: 'Forged' } });
    expect(await read(forged)).toMatchObject({ data: { name: 'Forged' }, isRawAuthentic: false, isAuthentic: false });
  });

  it('comes from its public URL when the server fails, but not when the server returns nothing', async () => {
    const certificate = await brand.mint({ published: true });

    issuer.fail('certificate.read', 500);
    expect(await read(certificate)).toMatchObject({ data: { name: content.name }, isAuthentic: true });

    issuer.fail('update.read', () => null);
    expect(await read(certificate)).toMatchObject({ data: undefined, isAuthentic: false });
  });

  it.each([
    ['can’t be read', true],
    ['names no server', false],
  ])('warns of a lost identity only if there is none: one that %s', async (_, isLost) => {
    const { id, passphrase } = await brand.mint({ published: true });
    issuer.fail('/published/*', isLost ? 500 : () => ({ ...brand.identity, rpcEndpoint: undefined }));
    await read({ id, passphrase });

    const warning = `# ${await chain.read('smartAsset', 'tokenURI', [id])} # failing to retrieve identity`;
    expect(vi.mocked(console.warn).mock.calls.flat().includes(warning)).toBe(isLost);
  });

  it('is read again after a wrong reply, and also if an earlier version has cached that', async () => {
    const certificate = await brand.mint();
    const { details, cache } = builder.fromRandomMnemonic()['services'];
    issuer.fail('certificate.read', () => ({ ...content, name: 'Another watch' }), 1);
    const wrong = await read(certificate, undefined, details);
    expect(wrong).toMatchObject({ data: { name: 'Another watch' }, isAuthentic: false });
    expect(wrong.isUnchecked).toBeUndefined();

    await cache.set('certificate/content', certificate.id, wrong);

    expect(await read(certificate, undefined, details)).toMatchObject({ isAuthentic: true });
  });

  it.each([
    ['its latest version', ['update.read']],
    ['its server', ['update.read', 'certificate.read']],
  ])('is not called altered while %s can’t be had, but an older version', async (_, failing) => {
    const certificate = await brand.mint({ published: true });
    await brand.update(certificate, { ...content, name: 'Serviced' });
    const details = newReader();
    for (const method of failing) issuer.fail(method, 500);

    expect(await read(certificate, undefined, details)).toMatchObject({ isAuthentic: false, isUnchecked: true });

    issuer.heal();
    expect(await read(certificate, undefined, details)).toMatchObject({ isAuthentic: true });
  });

  it('comes from its public URL while the server is silent, unless that copy is outdated', async () => {
    const [current, updated] = [await brand.mint({ published: true }), await brand.mint({ published: true })];
    await brand.update(updated, { ...content, name: 'Serviced' });
    let answer!: () => void;
    issuer.fail('update.read', { late: new Promise<void>((resolve) => (answer = resolve)) });
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    onTestFinished(() => void vi.useRealTimers());

    const reads = [read(current), read(updated)] as const;
    await expect.poll(() => issuer.asked('update.read')).toHaveLength(2);
    vi.advanceTimersByTime(10_000);
    expect(await reads[0]).toMatchObject({ isAuthentic: true });
    await expect.poll(() => issuer.asked('/published/*').length).toBeGreaterThanOrEqual(4);
    answer();

    expect(await reads[1]).toMatchObject({ data: { name: 'Serviced' }, isAuthentic: true });
  });

  it('is not harmed by a certificate that names it as a parent with a wrong passphrase', async () => {
    const genuine = await brand.mint({ published: true });
    await brand.update(genuine, { ...content, name: 'Serviced' });
    const wrongLink = { ...genuine, link: genuine.link.replace(genuine.passphrase, 'wrong') };
    const hostile = await brand.mint({ parents: [wrongLink] });
    const details = newReader();

    await read(await brand.mint(), [], details); // so that the brand's identity is known
    issuer.forget();
    let answer!: () => void;
    issuer.fail('/published/*', { late: new Promise<void>((resolve) => (answer = resolve)) });

    const spoiling = read(hostile, [], details);
    await expect.poll(() => issuer.asked('/published/*')).toHaveLength(1);
    expect(await read(genuine, [], details)).toMatchObject({ isAuthentic: true });
    answer();
    expect(await spoiling).toMatchObject({ isAuthentic: false });
    expect(await read(genuine, [], details)).toMatchObject({ isAuthentic: true });
  });

  it('is unchecked while that of a parent can’t be read, unless another part is altered', async () => {
    const [lost, forged] = [await brand.mint(), await brand.mint({ served: { ...content, name: 'Forged' } })];
    const unreadable = { ...lost, link: lost.link.replace(lost.passphrase, 'wrong') };
    const [whole, altered] = [
      await brand.mint({ parents: [unreadable] }),
      await brand.mint({ parents: [unreadable, forged] }),
    ];

    expect(await read(whole)).toMatchObject({ isRawAuthentic: true, isAuthentic: false, isUnchecked: true });
    expect(await read(altered)).toMatchObject({ isAuthentic: false, isUnchecked: undefined });
  });

  it('is not cached when it is unavailable, and the cached one is kept', async () => {
    const certificate = await brand.mint();
    const child = await brand.mint({ parents: [certificate] });
    const details = newReader();
    const refresh = () =>
      details.getCertificateContent({
        certificateId: certificate.id,
        passphrase: certificate.passphrase,
        query: { content: { forceRefresh: true } },
      });

    issuer.fail('certificate.read', 500, 1);
    expect(await read(certificate, undefined, details)).toMatchObject({ raw: undefined, isAuthentic: false });
    const whole = await read(child, undefined, details);
    expect(whole).toMatchObject({ isAuthentic: true, parents: [{ isAuthentic: true }] });

    issuer.fail('*', 500);
    expect((await refresh()).raw).toBeUndefined();
    expect(await read(certificate, undefined, details)).toEqual(whole.parents![0]);
  });

  it('stays cached when a refresh during an outage finds only its outdated public copy', async () => {
    const certificate = await brand.mint({ published: true });
    await brand.update(certificate, { ...content, name: 'Serviced' });
    const details = newReader();
    await read(certificate, undefined, details);

    for (const method of ['update.read', 'certificate.read']) issuer.fail(method, 500);
    await details.getCertificateContent({ certificateId: certificate.id, query: { content: { forceRefresh: true } } });

    expect(await read(certificate, undefined, details)).toMatchObject({
      data: { name: 'Serviced' },
      isAuthentic: true,
    });
  });

  it('comes from the cache in the language of each read, also the part that a parent gives', async () => {
    const watch = await brand.mint({ content: nameless, parents: [await brand.mint()] });
    const details = newReader();

    expect((await read(watch, ['fr-FR'], details)).data).toMatchObject({ model: 'Cadran vert', name: content.name });
    issuer.fail('*', 500);

    expect((await read(watch, ['de-DE'], details)).data).toMatchObject({ model: 'Grünes Zifferblatt' });
    expect((await read(watch, [], details)).data).toMatchObject({ model: 'Green dial' });
  });

  it('is refreshed only if its imprint or a parent’s has changed, which one request asks for many', async () => {
    const [part, ...others] = [await brand.mint(), await brand.mint(), await brand.mint()];
    const whole = await brand.mint({ content: nameless, parents: [part!] });
    const wanted = [part!, ...others, whole];
    const details = newReader();
    const refresh = () =>
      Promise.all(
        wanted.map(({ id, passphrase }) =>
          details.getCertificateContent({
            certificateId: id,
            passphrase,
            query: { content: { refreshIfChanged: true } },
          }),
        ),
      );
    const first = await refresh();
    await sandbox.calm();

    expect(await refresh()).toEqual(first);
    expect(issuer.asked()).toEqual([]);
    expect(chain.front.asked('eth_call').length).toBeLessThanOrEqual(2); // the parent is asked for after its child

    await brand.update(part!, { ...content, name: 'Serviced' });
    const contents = await refresh();
    expect(contents.map(({ data }) => data!['name'])).toEqual(['Serviced', content.name, content.name, 'Serviced']);

    chain.front.fail('*', 500);
    expect(await refresh()).toEqual(contents); // nobody knows of a later version
  });

  it('is merged over its parents’, and authentic only if they are', async () => {
    const collection = await brand.mint({ content: { ...content, name: 'Collection', motto: 'Slowly' } });
    const watch = await brand.mint({ content: { ...content, name: 'Watch' }, parents: [collection] });
    expect(await read(watch)).toMatchObject({ data: { name: 'Watch', motto: 'Slowly' }, isAuthentic: true });

    const forged = await brand.mint({ served: { ...content, name: 'Forged' } });
    const part = await brand.mint({ parents: [collection, forged] });
    expect(await read(part)).toMatchObject({ isRawAuthentic: true, isAuthentic: false });
  });

  it('fails when its parents form a cycle', async () => {
    const certificate = (id: number) => ({ id, passphrase: 'abc', link: `https://testnet.localhost/${id},abc` });
    const [one, two] = [certificate(7001), certificate(7002)];
    await brand.mint({ ...one, parents: [two] });
    await brand.mint({ ...two, parents: [one] });
    const details = newReader();

    const results = await Promise.allSettled([read(one, [], details), read(two, [], details)]);

    expect(results.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  });

  it('fails when it has too many parents, counting repeats and those from the cache', async () => {
    const levels = [await brand.mint()];
    while (levels.length < 4)
      levels.push(await brand.mint({ parents: Array.from({ length: 20 }, () => levels.at(-1)!) }));
    const details = newReader();

    await expect(read(levels[3]!, [], details)).rejects.toThrow('more than 50 parents');
    expect((await read(levels[1]!, [], details)).parents).toHaveLength(20);
    await expect(read(levels[2]!, [], details)).rejects.toThrow('more than 50 parents');
  });

  it('is read although a certificate with too many parents is reading it too', async () => {
    const honest = await brand.mint({ parents: [await brand.mint()] });
    const details = newReader();
    const parameters = { certificateId: honest.id, passphrase: honest.passphrase };

    const results = await Promise.allSettled([
      details.getCertificateContent(parameters, { asked: 50 }),
      details.getCertificateContent(parameters),
    ]);

    expect(results).toMatchObject([{ status: 'rejected' }, { value: { isAuthentic: true } }]);
  });

  it('stops asking for parents at the limit', async () => {
    const certificate = await brand.mint();
    const link = (id: number) => ({ type: 'a', zerlinLink: `https://testnet.localhost/${id},abc` });
    const parentCertificates = Array.from({ length: 51 }, (_, id) => link(id));
    issuer.fail('update.read', () => ({ ...content, parentCertificates }));

    await expect(read(certificate)).rejects.toThrow('more than 50 parents');
    expect(chain.front.asked('eth_call').length).toBeLessThan(20);
  });

  it('does not read all of its parents if they are large', async () => {
    const large = { ...content, description: 'Tick tock. '.repeat(300_000) };
    const parents = [];
    while (parents.length < 20) parents.push(await brand.mint({ content: large }));
    const certificate = await brand.mint({ parents });
    const asked = () => issuer.asked('certificate.read').length;
    const before = asked();

    await expect(read(certificate)).rejects.toThrow('too large ones');
    expect(asked() - before).toBeLessThan(15);
  });

  it('fails, instead of being empty, while the node is down', async () => {
    const certificate = await brand.mint();
    chain.front.fail('*', new Error('The node is out of order'));

    await expect(read(certificate)).rejects.toThrow('The node is out of order');
  });
});
