import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { environment } from '../../../environments/environment';
import { LabelService } from './label.service';

it('asks for a label by its name, which leads nowhere else', async () => {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const labels = TestBed.inject(LabelService);
  const server = TestBed.inject(HttpTestingController);
  const pathOf = async (name: string): Promise<string> => {
    const detail = labels.getLabelDetail(name);
    const request = server.expectOne(() => true);
    request.flush({});
    await detail;
    return request.request.url;
  };

  const folder = `${environment.zerlinshareUrl}/labels`;
  expect(await pathOf('Swiss Made')).toBe(`${folder}/swiss made/descriptions.json`);
  expect(await pathOf('../Keys?a#b%2f')).toBe(`${folder}/..%2Fkeys%3Fa%23b%252f/descriptions.json`);
  for (const name of ['..', '.\t.']) await expect(labels.getLabelDetail(name)).rejects.toThrow();
});
