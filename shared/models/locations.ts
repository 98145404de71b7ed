import { BUILD } from '@shared/build-settings'

export interface ModelSource {
  kind: string
  url: string
}

/**
 * Takes the place of the model server's address in a build that has none. The downloader knows these addresses and
 * gathers such a model from its publisher's own files.
 */
export const PUBLISHER_BASE_URL = 'publisher://models'

export const hasModelServer = BUILD.modelServerUrl !== ''
const server = hasModelServer ? BUILD.modelServerUrl.replace(/\/+$/, '') : PUBLISHER_BASE_URL

export const COMMUNITY_GGML_URL = `${server}/model`
export const ONNX_DOWNLOAD_URL = `${COMMUNITY_GGML_URL}/onnx`
export const ML_ENGINE_DOWNLOAD_URL = `${COMMUNITY_GGML_URL}/ml-engine`
export const MANIFEST_BASE_URL = `${server}/model-manifest`

export const MODEL_HUB_URL = 'https://huggingface.co'

/** The address under which a repository of the model hub serves its files. */
export function hubRepositoryUrl(repository: string, revision = 'main'): string {
  return `${MODEL_HUB_URL}/${repository}/resolve/${revision}`
}

export const OFFICIAL_GGML_URL = hubRepositoryUrl('ggerganov/whisper.cpp')

export function officialSources(url: string): ModelSource[] {
  return [{ kind: 'official', url }]
}
