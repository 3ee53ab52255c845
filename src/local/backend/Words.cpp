#include "local/backend/Words.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace zevrin::local {

namespace {

constexpr std::array<std::string_view, 6> kLanguages{"en", "de", "es", "ru", "tr", "bg"};

/// The same in each of the languages. A house's name is missing: by it the client finds its model.
/// So is "Energy", by which it knows what is measured in units of energy.
constexpr std::array<std::string_view, kLanguages.size()> kWords[] = {
    // Why a balance has changed
    {"Welcome gift", "Willkommensgeschenk", "Regalo de bienvenida", "Приветственный подарок",
     "Hoş geldin hediyesi", "Подарък за добре дошли"},
    {"Coin", "Münze", "Moneda", "Монета", "Jeton", "Монета"},
    {"Lootboxes", "Lootboxen", "Cajas sorpresa", "Лутбоксы", "Ganimet kutuları", "Кутии с награди"},
    {"Event space", "Veranstaltungsort", "Espacio para eventos", "Место для встреч",
     "Etkinlik alanı", "Място за събития"},
    {"Springs", "Sprungfedern", "Muelles", "Пружины", "Yaylar", "Пружини"},
    {"Stacking", "Stacking", "Stacking", "Стейкинг", "Stacking", "Стейкинг"},
    {"Race prize", "Renngewinn", "Premio de carrera", "Приз за гонку", "Yarış ödülü",
     "Награда от състезание"},
    {"Land", "Land", "Terreno", "Земля", "Arsa", "Земя"},
    {"Top-up", "Aufladung", "Recarga", "Пополнение", "Yükleme", "Зареждане"},
    {"Withdrawal", "Auszahlung", "Retirada", "Вывод", "Para çekme", "Теглене"},
    // The market
    {"The first morning", "Der erste Morgen", "La primera mañana", "Первое утро", "İlk sabah",
     "Първата сутрин"},
    {"A postcard from the room where everybody begins.",
     "Eine Postkarte aus dem Zimmer, in dem alle anfangen.",
     "Una postal de la habitación donde todos empiezan.", "Открытка из комнаты, где все начинают.",
     "Herkesin başladığı odadan bir kartpostal.", "Картичка от стаята, в която всички започват."},
    {"Above the city", "Über der Stadt", "Sobre la ciudad", "Над городом", "Şehrin üstünde",
     "Над града"},
    {"A postcard of an evening by the fire.", "Eine Postkarte von einem Abend am Feuer.",
     "Una postal de una noche junto al fuego.", "Открытка с вечером у костра.",
     "Ateş başında bir akşamın kartpostalı.", "Картичка от вечер край огъня."},
    {"Around the pond", "Um den Teich", "Alrededor del estanque", "Вокруг пруда",
     "Göletin çevresinde", "Около езерото"},
    {"A postcard for those who have run against the clock.",
     "Eine Postkarte für alle, die gegen die Uhr gelaufen sind.",
     "Una postal para quien ha corrido contra el reloj.", "Открытка для тех, кто бежал на время.",
     "Zamana karşı koşanlar için bir kartpostal.",
     "Картичка за онези, които са тичали срещу времето."},
    {"Flower", "Blume", "Flor", "Цветок", "Çiçek", "Цвете"},
    {"It was in a lootbox.", "Sie war in einer Lootbox.", "Estaba en una caja sorpresa.",
     "Он был в лутбоксе.", "Bir ganimet kutusundan çıktı.", "Беше в кутия с награда."},
    {"The balance is too low", "Das Guthaben reicht nicht", "El saldo no alcanza",
     "Недостаточно средств", "Bakiye yetersiz", "Балансът не стига"},
    {"Somebody else has bought some of that", "Jemand anders hat etwas davon gekauft",
     "Otra persona ha comprado algo de eso", "Кто-то уже купил часть этого",
     "Bunların bir kısmını başkası aldı", "Друг е купил част от това"},
    {"There is nothing in the cart", "Der Warenkorb ist leer", "El carrito está vacío",
     "Корзина пуста", "Sepet boş", "Количката е празна"},
    // The city
    {"Room enough on a single plot.", "Hat auf einem Grundstück Platz.",
     "Cabe en una sola parcela.", "Хватит одного участка.", "Tek bir arsaya sığar.",
     "Побира се на един парцел."},
    {"Needs two plots side by side.", "Braucht zwei Grundstücke nebeneinander.",
     "Necesita dos parcelas contiguas.", "Нужны два соседних участка.", "Yan yana iki arsa ister.",
     "Нужни са два съседни парцела."},
    {"Pilot's house", "Lotsenhaus", "Casa del práctico", "Дом лоцмана", "Kılavuz kaptanın evi",
     "Къщата на лоцмана"},
    {"A step from the water.", "Nur ein Schritt bis zum Wasser.", "A un paso del agua.",
     "В шаге от воды.", "Suya bir adım.", "На крачка от водата."},
    {"Clerk's house", "Schreiberhaus", "Casa del escribano", "Дом писаря", "Kâtibin evi",
     "Къщата на писаря"},
    {"Quiet, under old trees.", "Ruhig, unter alten Bäumen.", "Tranquila, bajo árboles viejos.",
     "Тихо, под старыми деревьями.", "Sessiz, yaşlı ağaçların altında.",
     "Тихо, под стари дървета."},
    {"Lighthouse", "Leuchtturm", "Faro", "Маяк", "Deniz feneri", "Фар"},
    {"Shows ships the way since 1871.", "Weist Schiffen seit 1871 den Weg.",
     "Guía a los barcos desde 1871.", "Указывает путь кораблям с 1871 года.",
     "1871'den beri gemilere yol gösterir.", "Показва пътя на корабите от 1871 г."},
    {"The harbour master", "Der Hafenmeister", "El capitán del puerto", "Начальник порта",
     "Liman başkanı", "Началникът на пристанището"},
    {"Town hall", "Rathaus", "Ayuntamiento", "Ратуша", "Belediye", "Кметство"},
    {"Where plots are entered into the books.", "Hier werden Grundstücke eingetragen.",
     "Donde se registran las parcelas.", "Здесь записывают участки.",
     "Arsaların deftere yazıldığı yer.", "Тук се вписват парцелите."},
    {"The city", "Die Stadt", "La ciudad", "Город", "Şehir", "Градът"},
    {"Battery works", "Batteriewerk", "Fábrica de baterías", "Завод батарей", "Batarya fabrikası",
     "Завод за батерии"},
    {"Where batteries are put to work.", "Hier kommen Batterien zum Einsatz.",
     "Donde las baterías se ponen a trabajar.", "Здесь батареи включают в работу.",
     "Bataryaların işe koşulduğu yer.", "Тук батериите започват работа."},
};

}  // namespace

std::string Say(const engine::HttpRequest& request, const std::string& english) {
  const auto language = std::ranges::find(kLanguages, request.headers.Get("X-App-Lang"));
  const auto* words =
      std::ranges::find(kWords, english, [](const auto& row) { return row.front(); });
  if (language == kLanguages.end() || words == std::end(kWords)) return english;
  return std::string((*words)[static_cast<std::size_t>(language - kLanguages.begin())]);
}

}  // namespace zevrin::local
