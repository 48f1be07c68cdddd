/*
 * Each picture is drawn into an SVG element once, kept in `drawn` under its name, and copied for
 * whoever asks. `Icon` draws a missing picture when it is first wanted, while `drawAhead` fills
 * the same store step by step beforehand. Both go through `drawn[name] ??= draw(name)`, so it
 * doesn't matter which of them comes first or whether `drawAhead` runs to its end. Size is set on
 * the copy alone, and the kept element never goes into a page itself.
 */
import type { LucideIcon } from 'lucide-solid'
import ArrowLeftRight from 'lucide-solid/icons/arrow-left-right'
import BookUser from 'lucide-solid/icons/book-user'
import Briefcase from 'lucide-solid/icons/briefcase'
import Calculator from 'lucide-solid/icons/calculator'
import Camera from 'lucide-solid/icons/camera'
import ChartColumn from 'lucide-solid/icons/chart-column'
import Check from 'lucide-solid/icons/check'
import ChevronLeft from 'lucide-solid/icons/chevron-left'
import ChevronRight from 'lucide-solid/icons/chevron-right'
import ChevronsUpDown from 'lucide-solid/icons/chevrons-up-down'
import CircleCheck from 'lucide-solid/icons/circle-check'
import ClipboardList from 'lucide-solid/icons/clipboard-list'
import CloudLightning from 'lucide-solid/icons/cloud-lightning'
import Clock from 'lucide-solid/icons/clock'
import ContactRound from 'lucide-solid/icons/contact-round'
import Database from 'lucide-solid/icons/database'
import Download from 'lucide-solid/icons/download'
import FileIcon from 'lucide-solid/icons/file'
import FileImage from 'lucide-solid/icons/file-image'
import FilePlay from 'lucide-solid/icons/file-play'
import FileSpreadsheet from 'lucide-solid/icons/file-spreadsheet'
import FileText from 'lucide-solid/icons/file-text'
import FilePen from 'lucide-solid/icons/file-pen'
import Flag from 'lucide-solid/icons/flag'
import Folder from 'lucide-solid/icons/folder'
import FolderOpen from 'lucide-solid/icons/folder-open'
import GripVertical from 'lucide-solid/icons/grip-vertical'
import Info from 'lucide-solid/icons/info'
import LayoutDashboard from 'lucide-solid/icons/layout-dashboard'
import LayoutGrid from 'lucide-solid/icons/layout-grid'
import LifeBuoy from 'lucide-solid/icons/life-buoy'
import List from 'lucide-solid/icons/list'
import LocateFixed from 'lucide-solid/icons/locate-fixed'
import Mail from 'lucide-solid/icons/mail'
import Map from 'lucide-solid/icons/map'
import MapPin from 'lucide-solid/icons/map-pin'
import MessageCircle from 'lucide-solid/icons/message-circle'
import Package from 'lucide-solid/icons/package'
import Phone from 'lucide-solid/icons/phone'
import Presentation from 'lucide-solid/icons/presentation'
import Radar from 'lucide-solid/icons/radar'
import ReceiptText from 'lucide-solid/icons/receipt-text'
import RefreshCw from 'lucide-solid/icons/refresh-cw'
import RotateCcw from 'lucide-solid/icons/rotate-ccw'
import Route from 'lucide-solid/icons/route'
import ScanBarcode from 'lucide-solid/icons/scan-barcode'
import Search from 'lucide-solid/icons/search'
import Settings from 'lucide-solid/icons/settings'
import ShoppingCart from 'lucide-solid/icons/shopping-cart'
import Signature from 'lucide-solid/icons/signature'
import SlidersHorizontal from 'lucide-solid/icons/sliders-horizontal'
import CircleExclamationPoint from 'lucide-solid/icons/circle-exclamation-point'
import SquarePen from 'lucide-solid/icons/square-pen'
import StickyNote from 'lucide-solid/icons/sticky-note'
import Undo2 from 'lucide-solid/icons/undo-2'
import Users from 'lucide-solid/icons/users'
import Video from 'lucide-solid/icons/video'
import TriangleExclamationPoint from 'lucide-solid/icons/triangle-exclamation-point'
import Truck from 'lucide-solid/icons/truck'
import Warehouse from 'lucide-solid/icons/warehouse'
import Wrench from 'lucide-solid/icons/wrench'
import X from 'lucide-solid/icons/x'
import { createRoot, type JSX } from 'solid-js'

/** The app's pictures by the names that menus and buttons use. */
const icons = {
  accept: CircleCheck,
  addressbook: BookUser,
  back: ChevronLeft,
  barcode: ScanBarcode,
  camera: Camera,
  check: Check,
  choose: ChevronsUpDown,
  cloud_bolt: CloudLightning,
  comments: MessageCircle,
  commitment: FilePen,
  compose: SquarePen,
  contract: Signature,
  credit: Undo2,
  currency: Calculator,
  customer: Users,
  dashboard: LayoutDashboard,
  database: Database,
  delete: X,
  document: FileText,
  download: Download,
  employee: ContactRound,
  error: TriangleExclamationPoint,
  file: FileIcon,
  filemgr: Folder,
  film: FilePlay,
  filter: SlidersHorizontal,
  flag: Flag,
  folder: FolderOpen,
  forward: ChevronRight,
  grip: GripVertical,
  info: Info,
  inventory: Warehouse,
  invoice: ReceiptText,
  list: List,
  locate: LocateFixed,
  mail: Mail,
  map: Map,
  nearby: Radar,
  note: StickyNote,
  order: ShoppingCart,
  phone: Phone,
  picture: FileImage,
  place: MapPin,
  presentations: Presentation,
  product: Package,
  project: Briefcase,
  quote: FileText,
  refresh: RefreshCw,
  reports: ChartColumn,
  rma: RotateCcw,
  route: Route,
  search: Search,
  settings: Settings,
  sheet: FileSpreadsheet,
  spaces: LayoutGrid,
  support: LifeBuoy,
  survey: ClipboardList,
  sync: RefreshCw,
  time: Clock,
  tools: Wrench,
  transfer: ArrowLeftRight,
  truck: Truck,
  video: Video,
  warning: CircleExclamationPoint,
} satisfies Record<string, LucideIcon>

/**
 * `satisfies` checks that every value is an icon and still keeps the exact keys, so this is the
 * union of the names above: a new entry extends it, and a misspelt name doesn't compile.
 */
export type IconName = keyof typeof icons

/**
 * By name, not by picture: `document` and `quote` share `FileText`, yet each gets an element of
 * its own. An entry is absent until its name is first drawn.
 */
const drawn: { [Name in IconName]?: SVGElement } = {}

/**
 * A root of its own lets a component be drawn outside any rendering, and keeps the drawing from
 * belonging to whichever screen happens to ask first.
 */
const draw = (name: IconName): SVGElement =>
  createRoot((finish) => {
    // The capital is needed: JSX takes a tag in small letters for the name of an element, not for
    // a variable.
    const Picture = icons[name]
    // Class, stroke and `aria-hidden` go along with every copy. They are the same for all icons,
    // so a button that shows nothing else needs a label of its own.
    const drawing = <Picture class="icon" strokeWidth={1.9} aria-hidden="true" />
    // Ends what is reactive in the drawing; the element itself stays. Nothing is lost, as none of
    // its attributes is meant to change later.
    finish()
    return drawing as SVGElement
  })

/** Draws the others, one with each step: a new screen has several, and a slow phone takes its time over them. */
export function* drawAhead(): Generator<void> {
  // A name that `Icon` has already drawn still takes a step, but costs nothing. `void` drops the
  // element, so callers can't get hold of the one that is kept.
  for (const name of Object.keys(icons) as IconName[]) yield void (drawn[name] ??= draw(name))
}

/** Drawn once and copied from then on: a list has hundreds of them. */
export function Icon(props: { name: IconName; size?: number }): JSX.Element {
  // Read once, without tracking: an icon that is on the screen doesn't follow a later change of
  // its name or size. Only a missing size becomes 24.
  const { name, size = 24 } = props
  // An element has one place in the page: if the kept one were handed out, its second use would
  // take it away from the first. The copy has to be deep, since the lines of the picture are
  // children.
  const copy = (drawn[name] ??= draw(name)).cloneNode(true) as SVGElement
  // On the copy, so that one icon of size 16 leaves the next one at its 24.
  copy.setAttribute('width', String(size))
  copy.setAttribute('height', String(size))
  return copy
}
