/*
 * Gives the app's icons as SVG elements. A name leads to a Lucide picture, which is drawn when
 * first asked for and kept; what goes into the page is a copy in the wanted size.
 */
import {
  ArrowLeftRight, BookUser, Calculator, Camera, ChartColumn, Check, ChevronLeft, ChevronRight,
  ChevronsUpDown, CircleCheck, CircleExclamationPoint, ClipboardList, Clock, CloudLightning, ContactRound, Database,
  Download, File as FileIcon, FileImage, FilePen, FilePlay, FileSpreadsheet, FileText, Flag, Folder, FolderOpen,
  GripVertical, Info, LayoutDashboard, LayoutGrid, LifeBuoy, List, LocateFixed, Mail, Map, MapPin, MessageCircle,
  Package, Phone, Presentation, Radar, ReceiptText, RefreshCw, RotateCcw, Route, ScanBarcode, Search, Settings,
  ShoppingCart, Signature, SlidersHorizontal, SquarePen, StickyNote, TriangleExclamationPoint, Truck, Undo2, Users,
  Video, Warehouse, Wrench, X,
  createElement, type IconNode,
} from 'lucide'
import type { JSX } from 'solid-js'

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
} satisfies Record<string, IconNode>

/**
 * Taken from the table itself, so a new entry there is at once a valid name, and a misspelt one
 * fails to compile.
 */
export type IconName = keyof typeof icons

/**
 * The kept drawings never go into the page themselves.
 */
const drawn: { [Name in IconName]?: SVGElement } = {}

/**
 * Leaves out the size, which differs from copy to copy. Screen readers skip the picture, so a
 * button that shows nothing else needs a label.
 */
const draw = (name: IconName): SVGElement =>
  createElement(icons[name], { class: 'icon', 'stroke-width': 1.9, 'aria-hidden': 'true' })

/** Drawn once and copied from then on: a list has hundreds of them. */
export function Icon(props: { name: IconName; size?: number }): JSX.Element {
  // Read once, when the icon is made: a later change of name or size doesn't reach it, and whoever
  // needs another picture has to make a new Icon.
  const { name, size = 24 } = props
  // An element can stand in one place only. Without the copy, the second row of a list would take
  // the icon away from the first.
  const copy = (drawn[name] ??= draw(name)).cloneNode(true) as SVGElement
  copy.setAttribute('width', String(size))
  copy.setAttribute('height', String(size))
  return copy
}
