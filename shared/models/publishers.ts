/*
 * Lists, for models that a model server would deliver as one archive, the publisher's separate
 * files that make up the same folder. The archive's address is the key: in a build without a model
 * server it begins with the publisher base, and findPublishedModel turns it into the list of
 * files. The size and the question whether a model can be downloaded both rest on that lookup.
 * With a model server the addresses are ordinary ones, and the table is built but never matched.
 */
import { SherpaOnnxModel } from '@shared/types/enums'
import { DTLN_MODEL_CONFIG, SPEAKER_DIARIZATION_MODEL_CONFIG, VOCAL_SEPARATION_MODEL_CONFIG } from './auxiliary-models'
import { hubRepositoryUrl, PUBLISHER_BASE_URL } from './locations'
import { MlEngineAsrModel, MlEngineAsrModelData } from './ml-engine-models'
import { SherpaOnnxModelData } from './streaming-models'

/**
 * One file to fetch. The address keeps the publisher's path, while the name is the one that the
 * model folder needs, so the two often differ.
 */
export interface PublishedFile {
  url: string
  /** Where it goes in the model's folder. */
  name: string
  /**
   * Size and hash are optional, because the English zipformer's rows give only paths. A missing
   * size counts as 0 in publishedSizeOf.
   */
  sizeBytes?: number
  sha256?: string
}

/** The files that make up the folder which a model server would deliver as one archive. */
export interface PublishedModel {
  /**
   * Must equal the address in the catalogue, since it is compared as a whole. A config without a
   * source leaves it undefined, and such an entry can never be found.
   */
  archiveUrl: string | undefined
  /**
   * Has to be one of the names that MODEL_ENTRIES lists for the model, or the folder would not
   * count as the model's.
   */
  folder: string
  files: PublishedFile[]
  /** For the progress bar, where the sizes of the files are not on record. */
  approximateBytes?: number
}

/**
 * Path within the repository, then size in bytes, then the SHA-256 in hex. A hash can't be given
 * without a value in the size's place.
 */
type FileRow = [path: string, sizeBytes?: number, sha256?: string]

/** Trainers publish their files in working folders and with the epoch in the name; we keep neither. */
function filesAt(baseUrl: string, rows: FileRow[]): PublishedFile[] {
  // "exp/encoder-epoch-34-avg-19.int8.onnx" is stored as "encoder.int8.onnx", and
  // "data/lang_bbpe_2000/tokens.txt" as "tokens.txt". Other folders stay, so
  // "tokenizer/vocab.json" keeps its own. Only the name is shortened; the address needs the full
  // path. Two rows that shorten to the same name would collide in the folder.
  return rows.map(([path, sizeBytes, sha256]) => ({
    url: `${baseUrl}/${path}`,
    name: path.replace(/^(exp|data\/\w+)\//, '').replace(/-epoch-\d+-avg-\d+/, ''),
    sizeBytes,
    sha256,
  }))
}

/**
 * A streaming model's folder bears the model's id, so the enum value serves as both.
 */
function zipformer(model: SherpaOnnxModel, baseUrl: string, rows: FileRow[]): PublishedModel {
  return { archiveUrl: SherpaOnnxModelData[model].url, folder: model, files: filesAt(baseUrl, rows) }
}

/**
 * Here the folder can differ from the id: Parakeet's is "parakeet-tdt-0.6b-v3-int8-onnx", so it is
 * read from the catalogue row.
 */
function recogniser(model: MlEngineAsrModel, baseUrl: string, rows: FileRow[]): PublishedModel {
  const { url, appDirName } = MlEngineAsrModelData[model]
  return { archiveUrl: url, folder: appDirName, files: filesAt(baseUrl, rows) }
}

/**
 * These configs list their sources as plain strings, and the first one is the archive's address.
 * The caller gives finished files, because their names come from the config or from filesAt.
 */
function auxiliary(config: { sources: string[]; appDirName: string }, files: PublishedFile[]): PublishedModel {
  return { archiveUrl: config.sources[0], folder: config.appDirName, files }
}

/**
 * The stored names of a recogniser must satisfy one of its architecture's required sets, which the
 * catalogue test checks. A repository given with a revision is held at that commit; the others
 * follow "main", where a file may be replaced and then no longer fit the recorded size and hash.
 * When changing a revision, change the sizes and hashes with it. Vocal separation takes its file
 * name from the config, which without a model server is the ONNX one on every platform.
 */
export const PUBLISHED_MODELS: PublishedModel[] = [
  {
    ...zipformer(
      SherpaOnnxModel.EnglishZipformer,
      hubRepositoryUrl('csukuangfj/sherpa-onnx-zipformer-large-en-2023-06-26'),
      [
        ['encoder-epoch-99-avg-1.int8.onnx'],
        ['decoder-epoch-99-avg-1.int8.onnx'],
        ['joiner-epoch-99-avg-1.int8.onnx'],
        ['tokens.txt'],
      ],
    ),
    approximateBytes: 154_000_000,
  },
  zipformer(SherpaOnnxModel.ChineseZipformer, hubRepositoryUrl('zrjin/sherpa-onnx-zipformer-multi-zh-hans-2023-9-2'), [
    [
      'encoder-epoch-20-avg-1.int8.onnx',
      69_037_476,
      '6dd1748110f55cb7e9ce00a6abd4b96959fa3f2a25a20d0c52184dd1eb8c9ece',
    ],
    ['decoder-epoch-20-avg-1.onnx', 5_165_142, 'f6bbd5fc9cfa2c69988fafb63e5ccd50756134993eb6c23d89887d81e7f7896c'],
    ['joiner-epoch-20-avg-1.int8.onnx', 1_033_479, 'fc04f95a7c184390f48a64eab541f7bcab7c856b5df03bf67f227d1c74b49f99'],
    ['tokens.txt', 18_610, '67352babdf908352d3ce19c4496cb05ca173805616c23b520927117b2c2e2ffa'],
  ]),
  zipformer(
    SherpaOnnxModel.ChineseEnglishZipformer,
    hubRepositoryUrl('zrjin/icefall-asr-zipformer-multi-zh-en-2023-11-22'),
    [
      [
        'exp/encoder-epoch-34-avg-19.int8.onnx',
        69_037_476,
        '28780a73b0fc5a05ec579ad4dbbc7d8fcd09fed5e6c431f84dcaab8f8170d9bf',
      ],
      [
        'exp/decoder-epoch-34-avg-19.onnx',
        5_165_101,
        '110dc19143f0731ce0f64513e524d7d8f729e37107e1392da790f66d6c936a0b',
      ],
      [
        'exp/joiner-epoch-34-avg-19.int8.onnx',
        1_033_479,
        '498861ff0963ecbbff101a940ed533a715e5d68ee96431a3b092d0ca00c3ba38',
      ],
      ['data/lang_bbpe_2000/tokens.txt', 25_645, '2d5d6245197582cea396b23fa29d592705be31bac9a97bb74a8d1bca3ca6a0e0'],
    ],
  ),
  zipformer(
    SherpaOnnxModel.RussianZipformer,
    hubRepositoryUrl('csukuangfj/sherpa-onnx-zipformer-ru-int8-2025-04-20', '641de8d322c05b9087ad2927ccda4bda3cccc159'),
    [
      ['encoder.int8.onnx', 70_876_638, 'eb6c12fbad810d5bc3e427802e604604c69b5943a91feebc43424dd09d9ec407'],
      ['decoder.onnx', 2_093_080, 'dcbe1ffa0211e77ca6d3a80164df13fbda3ec00e47d12b9f449f89572df12136'],
      ['joiner.int8.onnx', 259_417, '93f2e1d12b78d53e7802f1606488c14bb3d764b15fadf5ef6c022f6ba1fa40f7'],
      ['tokens.txt', 6_388, '93bbbc0bae6b78c0bbb743d4aa9fded3bb5ff3aac5f0200e3a769a5a05e0fdf6'],
    ],
  ),
  zipformer(
    SherpaOnnxModel.KoreanZipformer,
    hubRepositoryUrl('k2-fsa/sherpa-onnx-zipformer-korean-2024-06-24', '0fb4b2b5c8d3e5766121481ba911961e3649c664'),
    [
      [
        'encoder-epoch-99-avg-1.int8.onnx',
        70_784_728,
        '8b196d723421a0513c98ec25da2c43420c029e817f5e4a90b29ff80291c0af2b',
      ],
      [
        'decoder-epoch-99-avg-1.int8.onnx',
        2_844_692,
        '2cc8c04ea080a657c18ebc59702e6b049cef08163eba5d68ac5bf707925cb0fb',
      ],
      [
        'joiner-epoch-99-avg-1.int8.onnx',
        2_581_421,
        'eb654db1ea2cc9d63474855f65958b6059084692a9f2eb4f3812aceb1e416a20',
      ],
      ['tokens.txt', 60_246, '016bdf0965029263b7ad01b742366ee542ef0bef38261510e8176ff6f2e9e668'],
    ],
  ),
  zipformer(
    SherpaOnnxModel.JapaneseZipformer,
    hubRepositoryUrl('reazon-research/reazonspeech-k2-v2', '291488c8151be24d7da4bf7af26e533fad96e407'),
    [
      [
        'encoder-epoch-99-avg-1.int8.onnx',
        154_670_139,
        '2c7bd08a8a99f9ddd0d9e458456577b1f6279214e51426f114f9eced44c54e1d',
      ],
      [
        'decoder-epoch-99-avg-1.int8.onnx',
        2_959_337,
        '8f0bff94d38797b03b762634ed03211a8e303d06cc4603cdd0cf4199d6eb1485',
      ],
      [
        'joiner-epoch-99-avg-1.int8.onnx',
        2_696_970,
        '49cc7ea1d3d35a40a27442db5e89996da64bf0e683a903dce76e99e57a12e4de',
      ],
      ['tokens.txt', 45_754, '2c3ac659818a48a0c04010e0593bbc4d7c8a24a054340b01131499c05fd52def'],
    ],
  ),
  recogniser(
    MlEngineAsrModel.Qwen3Asr,
    hubRepositoryUrl(
      'csukuangfj2/sherpa-onnx-qwen3-asr-0.6B-int8-2026-03-25',
      '68818b2313fe77bd06f6a7c5068ff3ef59d02b8a',
    ),
    [
      ['conv_frontend.onnx', 44_148_281, 'd22dc4423e0940e49884e903d2ea2f7e5567c14fc1aed97e4e26d6b8f208ef9e'],
      ['encoder.int8.onnx', 182_491_662, '60748d3e6744a57c9c91e1b17424a6c2990567e8adceb0783940c03ed98fa9d9'],
      ['decoder.int8.onnx', 755_914_231, '4f6885be5959ae26af3089d38ee7972c5fafbeeb1cf8d5e76eab6d8b61ca5771'],
      ['tokenizer/vocab.json', 2_776_833, 'ca10d7e9fb3ed18575dd1e277a2579c16d108e32f27439684afa0e10b1440910'],
      ['tokenizer/merges.txt', 1_671_853, '8831e4f1a044471340f7c0a83d7bd71306a5b867e95fd870f74d0c5308a904d5'],
      ['tokenizer/tokenizer_config.json', 12_487, '4942d005604266809309cabc9f4e9cb89ce855d59b14681fdc0e1cc62ea26c4c'],
    ],
  ),
  recogniser(
    MlEngineAsrModel.Parakeet,
    hubRepositoryUrl(
      'csukuangfj/sherpa-onnx-nemo-parakeet-tdt-0.6b-v3-int8',
      '2bda32ec70b097a55adaa07d9a7173915b43cc78',
    ),
    [
      ['encoder.int8.onnx', 652_184_281, 'acfc2b4456377e15d04f0243af540b7fe7c992f8d898d751cf134c3a55fd2247'],
      ['decoder.int8.onnx', 11_845_275, '179e50c43d1a9de79c8a24149a2f9bac6eb5981823f2a2ed88d655b24248db4e'],
      ['joiner.int8.onnx', 6_355_277, '3164c13fc2821009440d20fcb5fdc78bff28b4db2f8d0f0b329101719c0948b3'],
      ['tokens.txt', 93_939, 'd58544679ea4bc6ac563d1f545eb7d474bd6cfa467f0a6e2c1dc1c7d37e3c35d'],
    ],
  ),
  recogniser(
    MlEngineAsrModel.CohereTranscribeMultilingual,
    hubRepositoryUrl(
      'csukuangfj2/sherpa-onnx-cohere-transcribe-14-lang-int8-2026-04-01',
      '156a470cf08eefe706a0004f3c52d9ee567ca7a0',
    ),
    [
      ['encoder.int8.onnx', 3_090_822, 'cf704f8cfa90e3f0a76f9ffc05998bdf00ba9ae983192c14a85a3a5eb008b367'],
      ['encoder.int8.onnx.data', 2_731_503_072, 'bcf1b7148c8518ae52df1ad2d2fc2b4e89261ea23e6c874eef1d9f55bcbaa4a3'],
      ['decoder.int8.onnx', 153_250_705, '8372ca6c8ff4db8b916ca3592f5c757a715e691b9edec751ba19b29fc854baf9'],
      ['tokens.txt', 207_437, '013ede043ae2480e3a9205cc34550d9686100cc682bacc90f702facdfbb93035'],
    ],
  ),
  auxiliary(SPEAKER_DIARIZATION_MODEL_CONFIG, [
    {
      url: `${hubRepositoryUrl('csukuangfj/sherpa-onnx-pyannote-segmentation-3-0')}/model.onnx`,
      name: SPEAKER_DIARIZATION_MODEL_CONFIG.segmentationModelFileName,
      sizeBytes: 5_992_913,
      sha256: '220ad67ca923bef2fa91f2390c786097bf305bceb5e261d4af67b38e938e1079',
    },
    {
      url: `${hubRepositoryUrl('csukuangfj/speaker-embedding-models')}/nemo_en_titanet_small.onnx`,
      name: SPEAKER_DIARIZATION_MODEL_CONFIG.embeddingModelFileName,
      sizeBytes: 40_257_283,
      sha256: 'ad4a1802485d8b34c722d2a9d04249662f2ece5d28a7a039063ca22f515a789e',
    },
  ]),
  auxiliary(VOCAL_SEPARATION_MODEL_CONFIG, [
    {
      url: 'https://github.com/k2-fsa/sherpa-onnx/releases/download/source-separation-models/UVR-MDX-NET-Voc_FT.onnx',
      name: VOCAL_SEPARATION_MODEL_CONFIG.modelFileName,
      sizeBytes: 66_762_795,
      sha256: 'e411182ce2c53541fefdcc99a8f46f2fe03978eb22038b9497c1d9d95a00fad4',
    },
  ]),
  auxiliary(
    DTLN_MODEL_CONFIG,
    filesAt(
      'https://raw.githubusercontent.com/breizhn/DTLN/1de1f15a8b5b7e1c44905618ff2ef70ca8277fbc/pretrained_model',
      [
        ['model_1.onnx', 1_458_237, '22b91cae3855e5a0620e66a917ca6c82c58db0e842c770f58d86751c5e8d4ae3'],
        ['model_2.onnx', 2_510_010, 'e20c92f9233fccf29cddf86970d0d0161a03aebccc26d6f4d5639c4d5ec2e639'],
      ],
    ),
  ),
]

export function isPublisherAddress(url: string): boolean {
  return url.startsWith(`${PUBLISHER_BASE_URL}/`)
}

/**
 * Undefined has two meanings: the address is an ordinary one, or it is a publisher address that no
 * entry covers. isDownloadable tells them apart.
 */
export function findPublishedModel(url: string): PublishedModel | undefined {
  return isPublisherAddress(url) ? PUBLISHED_MODELS.find((model) => model.archiveUrl === url) : undefined
}

/** What comes when a model is fetched from its publisher, in bytes. */
export function publishedSizeOf(url: string): number | undefined {
  // An ordinary address has no entry, so the answer is undefined and not 0.
  const model = findPublishedModel(url)
  // The estimate goes first, because the English zipformer's rows would add up to 0. Otherwise the
  // sizes are summed: for DTLN 1,458,237 + 2,510,010 = 3,968,247 bytes, which is more than the
  // 3,683,118 that its config gives for the zip.
  return model && (model.approximateBytes ?? model.files.reduce((sum, { sizeBytes = 0 }) => sum + sizeBytes, 0))
}

/** False for what only a model server could deliver while there is none. Such a model can still be imported. */
export function isDownloadable(url: string): boolean {
  // An ordinary address passes without a look at the table, and nothing is asked of the network. A
  // publisher address needs an entry; the six community Chinese whisper models have none, so they
  // give false in a build without a server.
  return !isPublisherAddress(url) || findPublishedModel(url) !== undefined
}
