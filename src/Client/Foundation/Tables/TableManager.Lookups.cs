/*
 * Gives callers typed look-ups over the tables in set, so that they pick a table by method name
 * and not by a type argument. A list method returns the Rows of its table. Both methods that take
 * a condition go through that list method, while the look-up by id asks the table itself and
 * bypasses the list. Nothing is stored here: each call asks set again and sees what it holds at
 * that moment. If set returns no table, the result is null and neither the condition nor the
 * search by id runs. The groups don't depend on one another, so their order has no effect.
 */
using Tables;

namespace Client;

/// <summary>The look-ups, four for each table: all rows, those that fit, one by its id, the first that fits.</summary>
public sealed partial class TableManager
{
    /// <summary>
    /// Passes on the list that Rows returns, without making a copy here. Callers should only read
    /// it, because if Rows is the table's own list, sorting it or adding to it changes what later
    /// look-ups see.
    /// </summary>
    public List<TableAvatar>? GetAvatarList() => set.Get<TableAvatar>()?.Rows;

    /// <summary>
    /// Builds a new list on each call, in row order. If the second and fourth of five rows fit, the
    /// result holds those two in that order. If none fits, the list is empty and not null; null
    /// comes only from GetAvatarList().
    /// </summary>
    public List<TableAvatar>? GetAvatarList(Predicate<TableAvatar> condition) => GetAvatarList()?.FindAll(condition);

    /// <summary>
    /// Calls the table's own Find, not the one of its row list. The id identifies a row and isn't a
    /// position in Rows, so don't use it as an index into GetAvatarList().
    /// </summary>
    public TableAvatar? GetAvatarByID(int id) => set.Get<TableAvatar>()?.Find(id);

    /// <summary>
    /// Stops at the first row that fits, so row order decides between several. If the second and
    /// fourth of five rows fit, the second is returned and the condition isn't tried on the other
    /// three. Null means that no row fits or that there is no table; GetAvatarList() tells these
    /// two cases apart.
    /// </summary>
    public TableAvatar? GetAvatar(Predicate<TableAvatar> condition) => GetAvatarList()?.Find(condition);

    /// <summary>
    /// Method names follow the row type: "Table" is dropped, the rest is kept with its underscore,
    /// and "List" or "ByID" is added. Keep to this for a new table, so that callers can derive the
    /// method from the type.
    /// </summary>
    public List<TableBilliards_Cue>? GetBilliards_CueList() => set.Get<TableBilliards_Cue>()?.Rows;

    /// <summary>
    /// Passing null picks this overload, not the one without parameters, and FindAll then throws
    /// ArgumentNullException. If there is no table, "?." skips FindAll, so the same call returns
    /// null and doesn't throw.
    /// </summary>
    public List<TableBilliards_Cue>? GetBilliards_CueList(Predicate<TableBilliards_Cue> condition) => GetBilliards_CueList()?.FindAll(condition);

    public TableBilliards_Cue? GetBilliards_CueByID(int id) => set.Get<TableBilliards_Cue>()?.Find(id);

    public TableBilliards_Cue? GetBilliards_Cue(Predicate<TableBilliards_Cue> condition) => GetBilliards_CueList()?.Find(condition);

    /// <summary>
    /// This is a table of its own, not a part of TableBilliards_Cue, although the method names
    /// differ by one word. Either one can be null while the other is there.
    /// </summary>
    public List<TableBilliards_CueQuality>? GetBilliards_CueQualityList() => set.Get<TableBilliards_CueQuality>()?.Rows;

    public List<TableBilliards_CueQuality>? GetBilliards_CueQualityList(Predicate<TableBilliards_CueQuality> condition) => GetBilliards_CueQualityList()?.FindAll(condition);

    /// <summary>
    /// The id is a plain int, so the compiler can't tell which table it came from. An id taken from
    /// a TableBilliards_Cue row is accepted here too, and gives null or an unrelated row.
    /// </summary>
    public TableBilliards_CueQuality? GetBilliards_CueQualityByID(int id) => set.Get<TableBilliards_CueQuality>()?.Find(id);

    /// <summary>
    /// The condition is typed to this table's rows, so it has to be paired with the list method of
    /// the same group. This lets the compiler catch a wrong name when a group is copied for a new
    /// table.
    /// </summary>
    public TableBilliards_CueQuality? GetBilliards_CueQuality(Predicate<TableBilliards_CueQuality> condition) => GetBilliards_CueQualityList()?.Find(condition);

    public List<TableBilliards_Gift>? GetBilliards_GiftList() => set.Get<TableBilliards_Gift>()?.Rows;

    public List<TableBilliards_Gift>? GetBilliards_GiftList(Predicate<TableBilliards_Gift> condition) => GetBilliards_GiftList()?.FindAll(condition);

    public TableBilliards_Gift? GetBilliards_GiftByID(int id) => set.Get<TableBilliards_Gift>()?.Find(id);

    /// <summary>
    /// Nothing checks that only one row fits. If two do, the later one is ignored without notice;
    /// where that matters, call GetBilliards_GiftList with the same condition and look at its
    /// Count.
    /// </summary>
    public TableBilliards_Gift? GetBilliards_Gift(Predicate<TableBilliards_Gift> condition) => GetBilliards_GiftList()?.Find(condition);

    /// <summary>
    /// Test the result for null before a foreach. An empty list just gives no passes, but a foreach
    /// over null throws NullReferenceException.
    /// </summary>
    public List<TableBlindBox>? GetBlindBoxList() => set.Get<TableBlindBox>()?.Rows;

    /// <summary>
    /// Runs the condition once for each row before it returns. Work that doesn't depend on the row
    /// belongs in front of the call, not inside the condition.
    /// </summary>
    public List<TableBlindBox>? GetBlindBoxList(Predicate<TableBlindBox> condition) => GetBlindBoxList()?.FindAll(condition);

    public TableBlindBox? GetBlindBoxByID(int id) => set.Get<TableBlindBox>()?.Find(id);

    public TableBlindBox? GetBlindBox(Predicate<TableBlindBox> condition) => GetBlindBoxList()?.Find(condition);

    /// <summary>
    /// A test such as "?.Count &gt; 0" on the result is false for null and for an empty list, so it
    /// covers both cases. "?.Count == 0" doesn't: it is false for null.
    /// </summary>
    public List<TableBoat_Buffer>? GetBoat_BufferList() => set.Get<TableBoat_Buffer>()?.Rows;

    public List<TableBoat_Buffer>? GetBoat_BufferList(Predicate<TableBoat_Buffer> condition) => GetBoat_BufferList()?.FindAll(condition);

    public TableBoat_Buffer? GetBoat_BufferByID(int id) => set.Get<TableBoat_Buffer>()?.Find(id);

    /// <summary>
    /// An exception thrown by the condition isn't caught here and reaches the caller. Conditions
    /// must therefore cope with each row they may meet before the one that fits, including rows
    /// with unset fields.
    /// </summary>
    public TableBoat_Buffer? GetBoat_Buffer(Predicate<TableBoat_Buffer> condition) => GetBoat_BufferList()?.Find(condition);

    public List<TableBoat_Config>? GetBoat_ConfigList() => set.Get<TableBoat_Config>()?.Rows;

    public List<TableBoat_Config>? GetBoat_ConfigList(Predicate<TableBoat_Config> condition) => GetBoat_ConfigList()?.FindAll(condition);

    /// <summary>
    /// An "is { }" test on the result covers both an id that isn't found and a table that isn't
    /// there. Callers that must react differently to the two have to ask for the list as well.
    /// </summary>
    public TableBoat_Config? GetBoat_ConfigByID(int id) => set.Get<TableBoat_Config>()?.Find(id);

    public TableBoat_Config? GetBoat_Config(Predicate<TableBoat_Config> condition) => GetBoat_ConfigList()?.Find(condition);

    public List<TableBoat_Props>? GetBoat_PropsList() => set.Get<TableBoat_Props>()?.Rows;

    /// <summary>
    /// Goes through the whole table and allocates a list even if just one row fits. When one row is
    /// enough, GetBoat_Props is cheaper, because it stops early and allocates no list.
    /// </summary>
    public List<TableBoat_Props>? GetBoat_PropsList(Predicate<TableBoat_Props> condition) => GetBoat_PropsList()?.FindAll(condition);

    public TableBoat_Props? GetBoat_PropsByID(int id) => set.Get<TableBoat_Props>()?.Find(id);

    public TableBoat_Props? GetBoat_Props(Predicate<TableBoat_Props> condition) => GetBoat_PropsList()?.Find(condition);

    public List<TableBoat_Ship>? GetBoat_ShipList() => set.Get<TableBoat_Ship>()?.Rows;

    /// <summary>
    /// Not to be confused with GetBoat_TargetShipList: the rows are of another type, so an
    /// explicitly typed condition for one method doesn't compile with the other. A lambda without a
    /// parameter type may compile with both if the rows have members of the same name.
    /// </summary>
    public List<TableBoat_Ship>? GetBoat_ShipList(Predicate<TableBoat_Ship> condition) => GetBoat_ShipList()?.FindAll(condition);

    public TableBoat_Ship? GetBoat_ShipByID(int id) => set.Get<TableBoat_Ship>()?.Find(id);

    public TableBoat_Ship? GetBoat_Ship(Predicate<TableBoat_Ship> condition) => GetBoat_ShipList()?.Find(condition);

    public List<TableBoat_TargetShip>? GetBoat_TargetShipList() => set.Get<TableBoat_TargetShip>()?.Rows;

    public List<TableBoat_TargetShip>? GetBoat_TargetShipList(Predicate<TableBoat_TargetShip> condition) => GetBoat_TargetShipList()?.FindAll(condition);

    /// <summary>
    /// Reads TableBoat_TargetShip, which has its own rows. An id from TableBoat_Ship is meaningful
    /// here only if the data uses the same numbers in both tables.
    /// </summary>
    public TableBoat_TargetShip? GetBoat_TargetShipByID(int id) => set.Get<TableBoat_TargetShip>()?.Find(id);

    public TableBoat_TargetShip? GetBoat_TargetShip(Predicate<TableBoat_TargetShip> condition) => GetBoat_TargetShipList()?.Find(condition);

    public List<TableBoat_Weapon>? GetBoat_WeaponList() => set.Get<TableBoat_Weapon>()?.Rows;

    /// <summary>
    /// Only the list is new. FindAll doesn't clone its elements, so if the rows are class
    /// instances, a value written to a row of the result also changes that row in the table.
    /// </summary>
    public List<TableBoat_Weapon>? GetBoat_WeaponList(Predicate<TableBoat_Weapon> condition) => GetBoat_WeaponList()?.FindAll(condition);

    public TableBoat_Weapon? GetBoat_WeaponByID(int id) => set.Get<TableBoat_Weapon>()?.Find(id);

    public TableBoat_Weapon? GetBoat_Weapon(Predicate<TableBoat_Weapon> condition) => GetBoat_WeaponList()?.Find(condition);

    /// <summary>
    /// Asks set again on each call. Code that needs several steps on the same rows should keep the
    /// result in a variable, so that the steps agree even if the table is replaced in between.
    /// </summary>
    public List<TableBoat_Zone>? GetBoat_ZoneList() => set.Get<TableBoat_Zone>()?.Rows;

    public List<TableBoat_Zone>? GetBoat_ZoneList(Predicate<TableBoat_Zone> condition) => GetBoat_ZoneList()?.FindAll(condition);

    public TableBoat_Zone? GetBoat_ZoneByID(int id) => set.Get<TableBoat_Zone>()?.Find(id);

    /// <summary>
    /// Returns the first fitting row, never the last. If later rows are meant to win, call FindLast
    /// on the result of GetBoat_ZoneList() instead.
    /// </summary>
    public TableBoat_Zone? GetBoat_Zone(Predicate<TableBoat_Zone> condition) => GetBoat_ZoneList()?.Find(condition);

    public List<TableBombCatAward>? GetBombCatAwardList() => set.Get<TableBombCatAward>()?.Rows;

    public List<TableBombCatAward>? GetBombCatAwardList(Predicate<TableBombCatAward> condition) => GetBombCatAwardList()?.FindAll(condition);

    public TableBombCatAward? GetBombCatAwardByID(int id) => set.Get<TableBombCatAward>()?.Find(id);

    public TableBombCatAward? GetBombCatAward(Predicate<TableBombCatAward> condition) => GetBombCatAwardList()?.Find(condition);

    /// <summary>
    /// BombCatCardInfo and BombCatCards are separate tables with similar names. The type argument
    /// of set.Get alone decides which one is read, so check it first when a look-up returns
    /// unexpected rows.
    /// </summary>
    public List<TableBombCatCardInfo>? GetBombCatCardInfoList() => set.Get<TableBombCatCardInfo>()?.Rows;

    public List<TableBombCatCardInfo>? GetBombCatCardInfoList(Predicate<TableBombCatCardInfo> condition) => GetBombCatCardInfoList()?.FindAll(condition);

    public TableBombCatCardInfo? GetBombCatCardInfoByID(int id) => set.Get<TableBombCatCardInfo>()?.Find(id);

    public TableBombCatCardInfo? GetBombCatCardInfo(Predicate<TableBombCatCardInfo> condition) => GetBombCatCardInfoList()?.Find(condition);

    /// <summary>
    /// The "s" belongs to the name of the row type and doesn't mean that a list is returned; the
    /// suffix "List" does.
    /// </summary>
    public List<TableBombCatCards>? GetBombCatCardsList() => set.Get<TableBombCatCards>()?.Rows;

    public List<TableBombCatCards>? GetBombCatCardsList(Predicate<TableBombCatCards> condition) => GetBombCatCardsList()?.FindAll(condition);

    public TableBombCatCards? GetBombCatCardsByID(int id) => set.Get<TableBombCatCards>()?.Find(id);

    /// <summary>
    /// Returns one row in spite of the plural name. For several rows, call GetBombCatCardsList with
    /// the same condition.
    /// </summary>
    public TableBombCatCards? GetBombCatCards(Predicate<TableBombCatCards> condition) => GetBombCatCardsList()?.Find(condition);

    public List<TableBombCatConfig>? GetBombCatConfigList() => set.Get<TableBombCatConfig>()?.Rows;

    /// <summary>
    /// To apply two tests, join them with "&amp;&amp;" in one condition. Filtering the result a
    /// second time gives the same rows but allocates another list.
    /// </summary>
    public List<TableBombCatConfig>? GetBombCatConfigList(Predicate<TableBombCatConfig> condition) => GetBombCatConfigList()?.FindAll(condition);

    public TableBombCatConfig? GetBombCatConfigByID(int id) => set.Get<TableBombCatConfig>()?.Find(id);

    public TableBombCatConfig? GetBombCatConfig(Predicate<TableBombCatConfig> condition) => GetBombCatConfigList()?.Find(condition);

    public List<TableBridgeRace_Buff>? GetBridgeRace_BuffList() => set.Get<TableBridgeRace_Buff>()?.Rows;

    public List<TableBridgeRace_Buff>? GetBridgeRace_BuffList(Predicate<TableBridgeRace_Buff> condition) => GetBridgeRace_BuffList()?.FindAll(condition);

    /// <summary>
    /// The id isn't checked here: 0 and negative numbers go to the table's Find like others.
    /// Callers that use such a number for "none" get whatever Find returns for it, so they should
    /// test for it beforehand.
    /// </summary>
    public TableBridgeRace_Buff? GetBridgeRace_BuffByID(int id) => set.Get<TableBridgeRace_Buff>()?.Find(id);

    public TableBridgeRace_Buff? GetBridgeRace_Buff(Predicate<TableBridgeRace_Buff> condition) => GetBridgeRace_BuffList()?.Find(condition);

    public List<TableBridgeRace_Config>? GetBridgeRace_ConfigList() => set.Get<TableBridgeRace_Config>()?.Rows;

    /// <summary>
    /// Config tables are kept separately for each prefix, so the same id can stand for unrelated
    /// rows in BridgeRace_Config, Boat_Config and FishIO_Config.
    /// </summary>
    public List<TableBridgeRace_Config>? GetBridgeRace_ConfigList(Predicate<TableBridgeRace_Config> condition) => GetBridgeRace_ConfigList()?.FindAll(condition);

    public TableBridgeRace_Config? GetBridgeRace_ConfigByID(int id) => set.Get<TableBridgeRace_Config>()?.Find(id);

    public TableBridgeRace_Config? GetBridgeRace_Config(Predicate<TableBridgeRace_Config> condition) => GetBridgeRace_ConfigList()?.Find(condition);

    public List<TableBridgeRace_Gift>? GetBridgeRace_GiftList() => set.Get<TableBridgeRace_Gift>()?.Rows;

    /// <summary>
    /// Keeps the order of the table and doesn't sort. Callers that show the rows in another order
    /// have to sort the result, which they can do in place because the list is their own.
    /// </summary>
    public List<TableBridgeRace_Gift>? GetBridgeRace_GiftList(Predicate<TableBridgeRace_Gift> condition) => GetBridgeRace_GiftList()?.FindAll(condition);

    public TableBridgeRace_Gift? GetBridgeRace_GiftByID(int id) => set.Get<TableBridgeRace_Gift>()?.Find(id);

    public TableBridgeRace_Gift? GetBridgeRace_Gift(Predicate<TableBridgeRace_Gift> condition) => GetBridgeRace_GiftList()?.Find(condition);

    public List<TableBridgeRace_Machine>? GetBridgeRace_MachineList() => set.Get<TableBridgeRace_Machine>()?.Rows;

    /// <summary>
    /// A condition that is always true gives a copy of the whole list. This is a simple way to get
    /// all rows in a list that can be sorted or shortened without affecting the table's list.
    /// </summary>
    public List<TableBridgeRace_Machine>? GetBridgeRace_MachineList(Predicate<TableBridgeRace_Machine> condition) => GetBridgeRace_MachineList()?.FindAll(condition);

    public TableBridgeRace_Machine? GetBridgeRace_MachineByID(int id) => set.Get<TableBridgeRace_Machine>()?.Find(id);

    public TableBridgeRace_Machine? GetBridgeRace_Machine(Predicate<TableBridgeRace_Machine> condition) => GetBridgeRace_MachineList()?.Find(condition);

    public List<TableBridgeRace_Props>? GetBridgeRace_PropsList() => set.Get<TableBridgeRace_Props>()?.Rows;

    public List<TableBridgeRace_Props>? GetBridgeRace_PropsList(Predicate<TableBridgeRace_Props> condition) => GetBridgeRace_PropsList()?.FindAll(condition);

    /// <summary>
    /// Row ids here have no link to those of TableProps or of the other tables whose names end in
    /// "Props". Keep the kind of table together with an id when both are passed around.
    /// </summary>
    public TableBridgeRace_Props? GetBridgeRace_PropsByID(int id) => set.Get<TableBridgeRace_Props>()?.Find(id);

    public TableBridgeRace_Props? GetBridgeRace_Props(Predicate<TableBridgeRace_Props> condition) => GetBridgeRace_PropsList()?.Find(condition);

    public List<TableBundle>? GetBundleList() => set.Get<TableBundle>()?.Rows;

    public List<TableBundle>? GetBundleList(Predicate<TableBundle> condition) => GetBundleList()?.FindAll(condition);

    public TableBundle? GetBundleByID(int id) => set.Get<TableBundle>()?.Find(id);

    /// <summary>
    /// Returns a single row, although it shares its parameter type with the overload of
    /// GetBundleList. The suffix is the only difference at the call, and the two results have
    /// different types.
    /// </summary>
    public TableBundle? GetBundle(Predicate<TableBundle> condition) => GetBundleList()?.Find(condition);

    public List<TableDuelPunishAvatar>? GetDuelPunishAvatarList() => set.Get<TableDuelPunishAvatar>()?.Rows;

    /// <summary>
    /// A condition may call other look-ups, but these are repeated for each row. With 20 rows, a
    /// look-up by id inside the condition runs 20 times; fetch a value that stays the same once,
    /// before the call.
    /// </summary>
    public List<TableDuelPunishAvatar>? GetDuelPunishAvatarList(Predicate<TableDuelPunishAvatar> condition) => GetDuelPunishAvatarList()?.FindAll(condition);

    public TableDuelPunishAvatar? GetDuelPunishAvatarByID(int id) => set.Get<TableDuelPunishAvatar>()?.Find(id);

    public TableDuelPunishAvatar? GetDuelPunishAvatar(Predicate<TableDuelPunishAvatar> condition) => GetDuelPunishAvatarList()?.Find(condition);

    public List<TableDuelSkill>? GetDuelSkillList() => set.Get<TableDuelSkill>()?.Rows;

    public List<TableDuelSkill>? GetDuelSkillList(Predicate<TableDuelSkill> condition) => GetDuelSkillList()?.FindAll(condition);

    public TableDuelSkill? GetDuelSkillByID(int id) => set.Get<TableDuelSkill>()?.Find(id);

    public TableDuelSkill? GetDuelSkill(Predicate<TableDuelSkill> condition) => GetDuelSkillList()?.Find(condition);

    public List<TableEliminateLevel>? GetEliminateLevelList() => set.Get<TableEliminateLevel>()?.Rows;

    /// <summary>
    /// Filters at once, unlike LINQ's Where, which waits until the result is read. Rows added to
    /// the table later don't appear in the list, and variables captured by the condition are read
    /// during the call.
    /// </summary>
    public List<TableEliminateLevel>? GetEliminateLevelList(Predicate<TableEliminateLevel> condition) => GetEliminateLevelList()?.FindAll(condition);

    public TableEliminateLevel? GetEliminateLevelByID(int id) => set.Get<TableEliminateLevel>()?.Find(id);

    public TableEliminateLevel? GetEliminateLevel(Predicate<TableEliminateLevel> condition) => GetEliminateLevelList()?.Find(condition);

    public List<TableEliminateModel>? GetEliminateModelList() => set.Get<TableEliminateModel>()?.Rows;

    public List<TableEliminateModel>? GetEliminateModelList(Predicate<TableEliminateModel> condition) => GetEliminateModelList()?.FindAll(condition);

    public TableEliminateModel? GetEliminateModelByID(int id) => set.Get<TableEliminateModel>()?.Find(id);

    /// <summary>
    /// If rows overlap, for example because the condition tests a range, the answer depends on
    /// their order in the table. Reordering the data can then change the result without any change
    /// to the code.
    /// </summary>
    public TableEliminateModel? GetEliminateModel(Predicate<TableEliminateModel> condition) => GetEliminateModelList()?.Find(condition);

    public List<TableEmoji>? GetEmojiList() => set.Get<TableEmoji>()?.Rows;

    /// <summary>
    /// For many ids at once, a condition that asks a HashSet of ids finds them in one pass and
    /// returns them in row order. Separate calls of GetEmojiByID keep the order of the ids instead.
    /// </summary>
    public List<TableEmoji>? GetEmojiList(Predicate<TableEmoji> condition) => GetEmojiList()?.FindAll(condition);

    public TableEmoji? GetEmojiByID(int id) => set.Get<TableEmoji>()?.Find(id);

    public TableEmoji? GetEmoji(Predicate<TableEmoji> condition) => GetEmojiList()?.Find(condition);

    /// <summary>
    /// If Rows returns the table's own list, a foreach over it throws InvalidOperationException
    /// once the list is changed during the loop. Loop over a filtered copy if the loop body could
    /// change the table.
    /// </summary>
    public List<TableFacility>? GetFacilityList() => set.Get<TableFacility>()?.Rows;

    public List<TableFacility>? GetFacilityList(Predicate<TableFacility> condition) => GetFacilityList()?.FindAll(condition);

    public TableFacility? GetFacilityByID(int id) => set.Get<TableFacility>()?.Find(id);

    public TableFacility? GetFacility(Predicate<TableFacility> condition) => GetFacilityList()?.Find(condition);

    public List<TableFindSomethingKeyWords>? GetFindSomethingKeyWordsList() => set.Get<TableFindSomethingKeyWords>()?.Rows;

    public List<TableFindSomethingKeyWords>? GetFindSomethingKeyWordsList(Predicate<TableFindSomethingKeyWords> condition) => GetFindSomethingKeyWordsList()?.FindAll(condition);

    public TableFindSomethingKeyWords? GetFindSomethingKeyWordsByID(int id) => set.Get<TableFindSomethingKeyWords>()?.Find(id);

    /// <summary>
    /// Gives one row of TableFindSomethingKeyWords, not a collection of words. As the search starts
    /// at the first row, a condition that is always true returns that first row, or null if the
    /// table is empty.
    /// </summary>
    public TableFindSomethingKeyWords? GetFindSomethingKeyWords(Predicate<TableFindSomethingKeyWords> condition) => GetFindSomethingKeyWordsList()?.Find(condition);

    /// <summary>
    /// The three FindSomething tables are fetched one by one. A result for one doesn't show that
    /// the others are there, so code that combines them has to test each for null.
    /// </summary>
    public List<TableFindSomethingLevel>? GetFindSomethingLevelList() => set.Get<TableFindSomethingLevel>()?.Rows;

    public List<TableFindSomethingLevel>? GetFindSomethingLevelList(Predicate<TableFindSomethingLevel> condition) => GetFindSomethingLevelList()?.FindAll(condition);

    public TableFindSomethingLevel? GetFindSomethingLevelByID(int id) => set.Get<TableFindSomethingLevel>()?.Find(id);

    public TableFindSomethingLevel? GetFindSomethingLevel(Predicate<TableFindSomethingLevel> condition) => GetFindSomethingLevelList()?.Find(condition);

    public List<TableFindSomethingPic>? GetFindSomethingPicList() => set.Get<TableFindSomethingPic>()?.Rows;

    public List<TableFindSomethingPic>? GetFindSomethingPicList(Predicate<TableFindSomethingPic> condition) => GetFindSomethingPicList()?.FindAll(condition);

    public TableFindSomethingPic? GetFindSomethingPicByID(int id) => set.Get<TableFindSomethingPic>()?.Find(id);

    public TableFindSomethingPic? GetFindSomethingPic(Predicate<TableFindSomethingPic> condition) => GetFindSomethingPicList()?.Find(condition);

    public List<TableFishIO_AI>? GetFishIO_AIList() => set.Get<TableFishIO_AI>()?.Rows;

    /// <summary>
    /// In "AIList", "AI" comes from the row type and "List" is the usual suffix. The method for one
    /// row is therefore GetFishIO_AI.
    /// </summary>
    public List<TableFishIO_AI>? GetFishIO_AIList(Predicate<TableFishIO_AI> condition) => GetFishIO_AIList()?.FindAll(condition);

    public TableFishIO_AI? GetFishIO_AIByID(int id) => set.Get<TableFishIO_AI>()?.Find(id);

    public TableFishIO_AI? GetFishIO_AI(Predicate<TableFishIO_AI> condition) => GetFishIO_AIList()?.Find(condition);

    public List<TableFishIO_BossRefresh>? GetFishIO_BossRefreshList() => set.Get<TableFishIO_BossRefresh>()?.Rows;

    public List<TableFishIO_BossRefresh>? GetFishIO_BossRefreshList(Predicate<TableFishIO_BossRefresh> condition) => GetFishIO_BossRefreshList()?.FindAll(condition);

    /// <summary>
    /// Searches by the row's own id. To find a row by another column, use GetFishIO_BossRefresh
    /// with a condition, which goes through the rows in order.
    /// </summary>
    public TableFishIO_BossRefresh? GetFishIO_BossRefreshByID(int id) => set.Get<TableFishIO_BossRefresh>()?.Find(id);

    public TableFishIO_BossRefresh? GetFishIO_BossRefresh(Predicate<TableFishIO_BossRefresh> condition) => GetFishIO_BossRefreshList()?.Find(condition);

    public List<TableFishIO_Config>? GetFishIO_ConfigList() => set.Get<TableFishIO_Config>()?.Rows;

    public List<TableFishIO_Config>? GetFishIO_ConfigList(Predicate<TableFishIO_Config> condition) => GetFishIO_ConfigList()?.FindAll(condition);

    public TableFishIO_Config? GetFishIO_ConfigByID(int id) => set.Get<TableFishIO_Config>()?.Find(id);

    public TableFishIO_Config? GetFishIO_Config(Predicate<TableFishIO_Config> condition) => GetFishIO_ConfigList()?.Find(condition);

    public List<TableFishIO_Fish>? GetFishIO_FishList() => set.Get<TableFishIO_Fish>()?.Rows;

    /// <summary>
    /// Several calls with the same condition each go through the table again and return different
    /// list objects. Keep the result if it's needed in every frame, and fetch it again if the table
    /// can be replaced.
    /// </summary>
    public List<TableFishIO_Fish>? GetFishIO_FishList(Predicate<TableFishIO_Fish> condition) => GetFishIO_FishList()?.FindAll(condition);

    public TableFishIO_Fish? GetFishIO_FishByID(int id) => set.Get<TableFishIO_Fish>()?.Find(id);

    public TableFishIO_Fish? GetFishIO_Fish(Predicate<TableFishIO_Fish> condition) => GetFishIO_FishList()?.Find(condition);

    public List<TableFishIO_Props>? GetFishIO_PropsList() => set.Get<TableFishIO_Props>()?.Rows;

    public List<TableFishIO_Props>? GetFishIO_PropsList(Predicate<TableFishIO_Props> condition) => GetFishIO_PropsList()?.FindAll(condition);

    /// <summary>
    /// Returns a row of TableFishIO_Props only; there is no fallback to TableProps if the id isn't
    /// found.
    /// </summary>
    public TableFishIO_Props? GetFishIO_PropsByID(int id) => set.Get<TableFishIO_Props>()?.Find(id);

    public TableFishIO_Props? GetFishIO_Props(Predicate<TableFishIO_Props> condition) => GetFishIO_PropsList()?.Find(condition);

    public List<TableFishIO_Weapon>? GetFishIO_WeaponList() => set.Get<TableFishIO_Weapon>()?.Rows;

    public List<TableFishIO_Weapon>? GetFishIO_WeaponList(Predicate<TableFishIO_Weapon> condition) => GetFishIO_WeaponList()?.FindAll(condition);

    public TableFishIO_Weapon? GetFishIO_WeaponByID(int id) => set.Get<TableFishIO_Weapon>()?.Find(id);

    public TableFishIO_Weapon? GetFishIO_Weapon(Predicate<TableFishIO_Weapon> condition) => GetFishIO_WeaponList()?.Find(condition);

    /// <summary>
    /// The lower-case "g" comes from the row type. C# distinguishes upper and lower case, so
    /// GetFishIO_GiftList doesn't compile, unlike the spelling used for Billiards, BridgeRace and
    /// MatchThree.
    /// </summary>
    public List<TableFishIO_gift>? GetFishIO_giftList() => set.Get<TableFishIO_gift>()?.Rows;

    public List<TableFishIO_gift>? GetFishIO_giftList(Predicate<TableFishIO_gift> condition) => GetFishIO_giftList()?.FindAll(condition);

    public TableFishIO_gift? GetFishIO_giftByID(int id) => set.Get<TableFishIO_gift>()?.Find(id);

    public TableFishIO_gift? GetFishIO_gift(Predicate<TableFishIO_gift> condition) => GetFishIO_giftList()?.Find(condition);

    /// <summary>
    /// Lower-case like the gift group above. Changing the spelling means changing the row type and
    /// the callers too; if the type's name is also used to find its data, that has to match as
    /// well.
    /// </summary>
    public List<TableFishIO_reward>? GetFishIO_rewardList() => set.Get<TableFishIO_reward>()?.Rows;

    public List<TableFishIO_reward>? GetFishIO_rewardList(Predicate<TableFishIO_reward> condition) => GetFishIO_rewardList()?.FindAll(condition);

    public TableFishIO_reward? GetFishIO_rewardByID(int id) => set.Get<TableFishIO_reward>()?.Find(id);

    public TableFishIO_reward? GetFishIO_reward(Predicate<TableFishIO_reward> condition) => GetFishIO_rewardList()?.Find(condition);

    public List<TableGameTip>? GetGameTipList() => set.Get<TableGameTip>()?.Rows;

    public List<TableGameTip>? GetGameTipList(Predicate<TableGameTip> condition) => GetGameTipList()?.FindAll(condition);

    public TableGameTip? GetGameTipByID(int id) => set.Get<TableGameTip>()?.Find(id);

    public TableGameTip? GetGameTip(Predicate<TableGameTip> condition) => GetGameTipList()?.Find(condition);

    /// <summary>
    /// Reads the table without a prefix. Gift rows of Billiards, BridgeRace, FishIO, MatchThree and
    /// TankBattle are in tables of their own and aren't included here.
    /// </summary>
    public List<TableGift>? GetGiftList() => set.Get<TableGift>()?.Rows;

    public List<TableGift>? GetGiftList(Predicate<TableGift> condition) => GetGiftList()?.FindAll(condition);

    public TableGift? GetGiftByID(int id) => set.Get<TableGift>()?.Find(id);

    public TableGift? GetGift(Predicate<TableGift> condition) => GetGiftList()?.Find(condition);

    public List<TableGlobalConfig>? GetGlobalConfigList() => set.Get<TableGlobalConfig>()?.Rows;

    public List<TableGlobalConfig>? GetGlobalConfigList(Predicate<TableGlobalConfig> condition) => GetGlobalConfigList()?.FindAll(condition);

    public TableGlobalConfig? GetGlobalConfigByID(int id) => set.Get<TableGlobalConfig>()?.Find(id);

    /// <summary>
    /// If a setting isn't found, the result is null and no default is filled in. The caller has to
    /// supply one, for example with "??" after reading the value through "?.".
    /// </summary>
    public TableGlobalConfig? GetGlobalConfig(Predicate<TableGlobalConfig> condition) => GetGlobalConfigList()?.Find(condition);

    public List<TableQuorvath>? GetQuorvathList() => set.Get<TableQuorvath>()?.Rows;

    public List<TableQuorvath>? GetQuorvathList(Predicate<TableQuorvath> condition) => GetQuorvathList()?.FindAll(condition);

    public TableQuorvath? GetQuorvathByID(int id) => set.Get<TableQuorvath>()?.Find(id);

    public TableQuorvath? GetQuorvath(Predicate<TableQuorvath> condition) => GetQuorvathList()?.Find(condition);

    public List<TableItem>? GetItemList() => set.Get<TableItem>()?.Rows;

    public List<TableItem>? GetItemList(Predicate<TableItem> condition) => GetItemList()?.FindAll(condition);

    /// <summary>
    /// Expects an id of TableItem. TableShop_Item has a look-up of its own with the same parameter
    /// type, so mixing up the two ids compiles.
    /// </summary>
    public TableItem? GetItemByID(int id) => set.Get<TableItem>()?.Find(id);

    public TableItem? GetItem(Predicate<TableItem> condition) => GetItemList()?.Find(condition);

    public List<TableFennikGameVersion>? GetFennikGameVersionList() => set.Get<TableFennikGameVersion>()?.Rows;

    public List<TableFennikGameVersion>? GetFennikGameVersionList(Predicate<TableFennikGameVersion> condition) => GetFennikGameVersionList()?.FindAll(condition);

    /// <summary>
    /// Separate from GetVersionByID, which reads TableVersion. The two methods return different
    /// types, so a result can't be assigned to a variable of the other type by mistake.
    /// </summary>
    public TableFennikGameVersion? GetFennikGameVersionByID(int id) => set.Get<TableFennikGameVersion>()?.Find(id);

    public TableFennikGameVersion? GetFennikGameVersion(Predicate<TableFennikGameVersion> condition) => GetFennikGameVersionList()?.Find(condition);

    public List<TableLabGroup>? GetLabGroupList() => set.Get<TableLabGroup>()?.Rows;

    public List<TableLabGroup>? GetLabGroupList(Predicate<TableLabGroup> condition) => GetLabGroupList()?.FindAll(condition);

    /// <summary>
    /// The only look-up by id that takes a string. The number 7 doesn't compile here, while "7"
    /// does; code that treats tables uniformly by an int id has to make an exception for this one.
    /// </summary>
    public TableLabGroup? GetLabGroupByID(string id) => set.Get<TableLabGroup>()?.Find(id);

    /// <summary>
    /// Works like the other look-ups by condition, because the type of the id matters only to
    /// GetLabGroupByID. A condition that compares the id has to compare strings, for which "==" in
    /// C# is case-sensitive.
    /// </summary>
    public TableLabGroup? GetLabGroup(Predicate<TableLabGroup> condition) => GetLabGroupList()?.Find(condition);

    public List<TableMatchThree_Config>? GetMatchThree_ConfigList() => set.Get<TableMatchThree_Config>()?.Rows;

    public List<TableMatchThree_Config>? GetMatchThree_ConfigList(Predicate<TableMatchThree_Config> condition) => GetMatchThree_ConfigList()?.FindAll(condition);

    /// <summary>
    /// The row is looked up again on each call. A caller that keeps it across a replacement of the
    /// table goes on using the old row, so long-lived objects should rather keep the id.
    /// </summary>
    public TableMatchThree_Config? GetMatchThree_ConfigByID(int id) => set.Get<TableMatchThree_Config>()?.Find(id);

    public TableMatchThree_Config? GetMatchThree_Config(Predicate<TableMatchThree_Config> condition) => GetMatchThree_ConfigList()?.Find(condition);

    public List<TableMatchThree_Gift>? GetMatchThree_GiftList() => set.Get<TableMatchThree_Gift>()?.Rows;

    public List<TableMatchThree_Gift>? GetMatchThree_GiftList(Predicate<TableMatchThree_Gift> condition) => GetMatchThree_GiftList()?.FindAll(condition);

    public TableMatchThree_Gift? GetMatchThree_GiftByID(int id) => set.Get<TableMatchThree_Gift>()?.Find(id);

    public TableMatchThree_Gift? GetMatchThree_Gift(Predicate<TableMatchThree_Gift> condition) => GetMatchThree_GiftList()?.Find(condition);

    public List<TableParkAirdropArea>? GetParkAirdropAreaList() => set.Get<TableParkAirdropArea>()?.Rows;

    /// <summary>
    /// Filters TableParkAirdropArea only. Rows of TableParkAirdropDrop that belong to an area have
    /// to be fetched with a second look-up, since nothing here joins tables.
    /// </summary>
    public List<TableParkAirdropArea>? GetParkAirdropAreaList(Predicate<TableParkAirdropArea> condition) => GetParkAirdropAreaList()?.FindAll(condition);

    public TableParkAirdropArea? GetParkAirdropAreaByID(int id) => set.Get<TableParkAirdropArea>()?.Find(id);

    public TableParkAirdropArea? GetParkAirdropArea(Predicate<TableParkAirdropArea> condition) => GetParkAirdropAreaList()?.Find(condition);

    public List<TableParkAirdropDrop>? GetParkAirdropDropList() => set.Get<TableParkAirdropDrop>()?.Rows;

    public List<TableParkAirdropDrop>? GetParkAirdropDropList(Predicate<TableParkAirdropDrop> condition) => GetParkAirdropDropList()?.FindAll(condition);

    public TableParkAirdropDrop? GetParkAirdropDropByID(int id) => set.Get<TableParkAirdropDrop>()?.Find(id);

    public TableParkAirdropDrop? GetParkAirdropDrop(Predicate<TableParkAirdropDrop> condition) => GetParkAirdropDropList()?.Find(condition);

    public List<TableParkFishingDrop>? GetParkFishingDropList() => set.Get<TableParkFishingDrop>()?.Rows;

    /// <summary>
    /// Returns the candidates in row order and makes no choice among them. A caller that picks one
    /// at random has to handle an empty list first, because there is no valid index then.
    /// </summary>
    public List<TableParkFishingDrop>? GetParkFishingDropList(Predicate<TableParkFishingDrop> condition) => GetParkFishingDropList()?.FindAll(condition);

    public TableParkFishingDrop? GetParkFishingDropByID(int id) => set.Get<TableParkFishingDrop>()?.Find(id);

    public TableParkFishingDrop? GetParkFishingDrop(Predicate<TableParkFishingDrop> condition) => GetParkFishingDropList()?.Find(condition);

    public List<TableParkGuide>? GetParkGuideList() => set.Get<TableParkGuide>()?.Rows;

    public List<TableParkGuide>? GetParkGuideList(Predicate<TableParkGuide> condition) => GetParkGuideList()?.FindAll(condition);

    public TableParkGuide? GetParkGuideByID(int id) => set.Get<TableParkGuide>()?.Find(id);

    public TableParkGuide? GetParkGuide(Predicate<TableParkGuide> condition) => GetParkGuideList()?.Find(condition);

    public List<TableParkGuideTask>? GetParkGuideTaskList() => set.Get<TableParkGuideTask>()?.Rows;

    /// <summary>
    /// Fetches tasks independently of TableParkGuide. To get the tasks of one guide, read the guide
    /// first and capture its value in the condition, so that it is looked up once and not for each
    /// task.
    /// </summary>
    public List<TableParkGuideTask>? GetParkGuideTaskList(Predicate<TableParkGuideTask> condition) => GetParkGuideTaskList()?.FindAll(condition);

    public TableParkGuideTask? GetParkGuideTaskByID(int id) => set.Get<TableParkGuideTask>()?.Find(id);

    public TableParkGuideTask? GetParkGuideTask(Predicate<TableParkGuideTask> condition) => GetParkGuideTaskList()?.Find(condition);

    /// <summary>
    /// Don't index into the result with an id. If the rows have ids 10, 20 and 30, their positions
    /// are 0, 1 and 2, and index 10 throws ArgumentOutOfRangeException.
    /// </summary>
    public List<TableParkourChunk>? GetParkourChunkList() => set.Get<TableParkourChunk>()?.Rows;

    public List<TableParkourChunk>? GetParkourChunkList(Predicate<TableParkourChunk> condition) => GetParkourChunkList()?.FindAll(condition);

    public TableParkourChunk? GetParkourChunkByID(int id) => set.Get<TableParkourChunk>()?.Find(id);

    public TableParkourChunk? GetParkourChunk(Predicate<TableParkourChunk> condition) => GetParkourChunkList()?.Find(condition);

    public List<TablePetActions>? GetPetActionsList() => set.Get<TablePetActions>()?.Rows;

    public List<TablePetActions>? GetPetActionsList(Predicate<TablePetActions> condition) => GetPetActionsList()?.FindAll(condition);

    public TablePetActions? GetPetActionsByID(int id) => set.Get<TablePetActions>()?.Find(id);

    /// <summary>
    /// One row, despite the plural in the name; GetPetActionsList returns several.
    /// </summary>
    public TablePetActions? GetPetActions(Predicate<TablePetActions> condition) => GetPetActionsList()?.Find(condition);

    public List<TablePetConfig>? GetPetConfigList() => set.Get<TablePetConfig>()?.Rows;

    public List<TablePetConfig>? GetPetConfigList(Predicate<TablePetConfig> condition) => GetPetConfigList()?.FindAll(condition);

    public TablePetConfig? GetPetConfigByID(int id) => set.Get<TablePetConfig>()?.Find(id);

    public TablePetConfig? GetPetConfig(Predicate<TablePetConfig> condition) => GetPetConfigList()?.Find(condition);

    public List<TablePetMaterial>? GetPetMaterialList() => set.Get<TablePetMaterial>()?.Rows;

    /// <summary>
    /// The result is never shared between callers, because each call allocates its own list.
    /// Removing elements from it leaves the table and the results of others as they are.
    /// </summary>
    public List<TablePetMaterial>? GetPetMaterialList(Predicate<TablePetMaterial> condition) => GetPetMaterialList()?.FindAll(condition);

    public TablePetMaterial? GetPetMaterialByID(int id) => set.Get<TablePetMaterial>()?.Find(id);

    public TablePetMaterial? GetPetMaterial(Predicate<TablePetMaterial> condition) => GetPetMaterialList()?.Find(condition);

    public List<TablePetRelation>? GetPetRelationList() => set.Get<TablePetRelation>()?.Rows;

    public List<TablePetRelation>? GetPetRelationList(Predicate<TablePetRelation> condition) => GetPetRelationList()?.FindAll(condition);

    /// <summary>
    /// A row that refers to another by id isn't resolved here. The caller has to make the second
    /// look-up, and test it for null separately, as the first result doesn't guarantee the second.
    /// </summary>
    public TablePetRelation? GetPetRelationByID(int id) => set.Get<TablePetRelation>()?.Find(id);

    public TablePetRelation? GetPetRelation(Predicate<TablePetRelation> condition) => GetPetRelationList()?.Find(condition);

    public List<TablePetShow>? GetPetShowList() => set.Get<TablePetShow>()?.Rows;

    public List<TablePetShow>? GetPetShowList(Predicate<TablePetShow> condition) => GetPetShowList()?.FindAll(condition);

    public TablePetShow? GetPetShowByID(int id) => set.Get<TablePetShow>()?.Find(id);

    public TablePetShow? GetPetShow(Predicate<TablePetShow> condition) => GetPetShowList()?.Find(condition);

    public List<TablePetTemplate>? GetPetTemplateList() => set.Get<TablePetTemplate>()?.Rows;

    /// <summary>
    /// To treat a table that isn't there like one without fitting rows, use "??" with an empty list
    /// at the call. Do so only where the difference doesn't matter, because it hides that the table
    /// wasn't found.
    /// </summary>
    public List<TablePetTemplate>? GetPetTemplateList(Predicate<TablePetTemplate> condition) => GetPetTemplateList()?.FindAll(condition);

    public TablePetTemplate? GetPetTemplateByID(int id) => set.Get<TablePetTemplate>()?.Find(id);

    public TablePetTemplate? GetPetTemplate(Predicate<TablePetTemplate> condition) => GetPetTemplateList()?.Find(condition);

    public List<TablePetTraining>? GetPetTrainingList() => set.Get<TablePetTraining>()?.Rows;

    public List<TablePetTraining>? GetPetTrainingList(Predicate<TablePetTraining> condition) => GetPetTrainingList()?.FindAll(condition);

    public TablePetTraining? GetPetTrainingByID(int id) => set.Get<TablePetTraining>()?.Find(id);

    public TablePetTraining? GetPetTraining(Predicate<TablePetTraining> condition) => GetPetTrainingList()?.Find(condition);

    /// <summary>
    /// Covers TableProps alone. The tables for Boat, BridgeRace, FishIO, Shop and TankBattle have
    /// their own Props look-ups, so code that needs all of them has to ask for each.
    /// </summary>
    public List<TableProps>? GetPropsList() => set.Get<TableProps>()?.Rows;

    public List<TableProps>? GetPropsList(Predicate<TableProps> condition) => GetPropsList()?.FindAll(condition);

    public TableProps? GetPropsByID(int id) => set.Get<TableProps>()?.Find(id);

    public TableProps? GetProps(Predicate<TableProps> condition) => GetPropsList()?.Find(condition);

    public List<TableQualifying_Config>? GetQualifying_ConfigList() => set.Get<TableQualifying_Config>()?.Rows;

    public List<TableQualifying_Config>? GetQualifying_ConfigList(Predicate<TableQualifying_Config> condition) => GetQualifying_ConfigList()?.FindAll(condition);

    public TableQualifying_Config? GetQualifying_ConfigByID(int id) => set.Get<TableQualifying_Config>()?.Find(id);

    public TableQualifying_Config? GetQualifying_Config(Predicate<TableQualifying_Config> condition) => GetQualifying_ConfigList()?.Find(condition);

    public List<TableQualifying_DanRewards>? GetQualifying_DanRewardsList() => set.Get<TableQualifying_DanRewards>()?.Rows;

    /// <summary>
    /// Rows for partners aren't part of this result; they are in TableQualifying_PartnerDanRewards,
    /// which has the same four look-ups under a longer name.
    /// </summary>
    public List<TableQualifying_DanRewards>? GetQualifying_DanRewardsList(Predicate<TableQualifying_DanRewards> condition) => GetQualifying_DanRewardsList()?.FindAll(condition);

    public TableQualifying_DanRewards? GetQualifying_DanRewardsByID(int id) => set.Get<TableQualifying_DanRewards>()?.Find(id);

    public TableQualifying_DanRewards? GetQualifying_DanRewards(Predicate<TableQualifying_DanRewards> condition) => GetQualifying_DanRewardsList()?.Find(condition);

    public List<TableQualifying_Game>? GetQualifying_GameList() => set.Get<TableQualifying_Game>()?.Rows;

    public List<TableQualifying_Game>? GetQualifying_GameList(Predicate<TableQualifying_Game> condition) => GetQualifying_GameList()?.FindAll(condition);

    public TableQualifying_Game? GetQualifying_GameByID(int id) => set.Get<TableQualifying_Game>()?.Find(id);

    /// <summary>
    /// "No row fits" is an ordinary outcome and throws nothing. Reading a member of the result
    /// without a null test moves the failure to the caller, as a NullReferenceException.
    /// </summary>
    public TableQualifying_Game? GetQualifying_Game(Predicate<TableQualifying_Game> condition) => GetQualifying_GameList()?.Find(condition);

    public List<TableQualifying_PartnerDanRewards>? GetQualifying_PartnerDanRewardsList() => set.Get<TableQualifying_PartnerDanRewards>()?.Rows;

    public List<TableQualifying_PartnerDanRewards>? GetQualifying_PartnerDanRewardsList(Predicate<TableQualifying_PartnerDanRewards> condition) => GetQualifying_PartnerDanRewardsList()?.FindAll(condition);

    public TableQualifying_PartnerDanRewards? GetQualifying_PartnerDanRewardsByID(int id) => set.Get<TableQualifying_PartnerDanRewards>()?.Find(id);

    /// <summary>
    /// Two fitting rows give the first without notice. A condition on a single column is enough
    /// only if the data has one row for each of its values; otherwise it has to test the other
    /// columns too.
    /// </summary>
    public TableQualifying_PartnerDanRewards? GetQualifying_PartnerDanRewards(Predicate<TableQualifying_PartnerDanRewards> condition) => GetQualifying_PartnerDanRewardsList()?.Find(condition);

    public List<TableQualifying_ScratchCard>? GetQualifying_ScratchCardList() => set.Get<TableQualifying_ScratchCard>()?.Rows;

    public List<TableQualifying_ScratchCard>? GetQualifying_ScratchCardList(Predicate<TableQualifying_ScratchCard> condition) => GetQualifying_ScratchCardList()?.FindAll(condition);

    public TableQualifying_ScratchCard? GetQualifying_ScratchCardByID(int id) => set.Get<TableQualifying_ScratchCard>()?.Find(id);

    public TableQualifying_ScratchCard? GetQualifying_ScratchCard(Predicate<TableQualifying_ScratchCard> condition) => GetQualifying_ScratchCardList()?.Find(condition);

    public List<TableQualifying_Session>? GetQualifying_SessionList() => set.Get<TableQualifying_Session>()?.Rows;

    /// <summary>
    /// If the condition compares with the current time, read the time once before the call.
    /// Otherwise, rows of the same pass are compared with slightly different times.
    /// </summary>
    public List<TableQualifying_Session>? GetQualifying_SessionList(Predicate<TableQualifying_Session> condition) => GetQualifying_SessionList()?.FindAll(condition);

    public TableQualifying_Session? GetQualifying_SessionByID(int id) => set.Get<TableQualifying_Session>()?.Find(id);

    public TableQualifying_Session? GetQualifying_Session(Predicate<TableQualifying_Session> condition) => GetQualifying_SessionList()?.Find(condition);

    public List<TableRecharge>? GetRechargeList() => set.Get<TableRecharge>()?.Rows;

    public List<TableRecharge>? GetRechargeList(Predicate<TableRecharge> condition) => GetRechargeList()?.FindAll(condition);

    /// <summary>
    /// Returns the row for the id without testing anything else about it. Further requirements,
    /// such as a matching TableRechargeChannel row, are left to the caller.
    /// </summary>
    public TableRecharge? GetRechargeByID(int id) => set.Get<TableRecharge>()?.Find(id);

    public TableRecharge? GetRecharge(Predicate<TableRecharge> condition) => GetRechargeList()?.Find(condition);

    public List<TableRechargeChannel>? GetRechargeChannelList() => set.Get<TableRechargeChannel>()?.Rows;

    public List<TableRechargeChannel>? GetRechargeChannelList(Predicate<TableRechargeChannel> condition) => GetRechargeChannelList()?.FindAll(condition);

    public TableRechargeChannel? GetRechargeChannelByID(int id) => set.Get<TableRechargeChannel>()?.Find(id);

    public TableRechargeChannel? GetRechargeChannel(Predicate<TableRechargeChannel> condition) => GetRechargeChannelList()?.Find(condition);

    public List<TableSceneInfo>? GetSceneInfoList() => set.Get<TableSceneInfo>()?.Rows;

    /// <summary>
    /// The condition receives the rows themselves, not copies, so it should only test them. A
    /// condition that changes a row would alter the table during the search if the rows are class
    /// instances.
    /// </summary>
    public List<TableSceneInfo>? GetSceneInfoList(Predicate<TableSceneInfo> condition) => GetSceneInfoList()?.FindAll(condition);

    public TableSceneInfo? GetSceneInfoByID(int id) => set.Get<TableSceneInfo>()?.Find(id);

    public TableSceneInfo? GetSceneInfo(Predicate<TableSceneInfo> condition) => GetSceneInfoList()?.Find(condition);

    public List<TableShop_Avatar>? GetShop_AvatarList() => set.Get<TableShop_Avatar>()?.Rows;

    public List<TableShop_Avatar>? GetShop_AvatarList(Predicate<TableShop_Avatar> condition) => GetShop_AvatarList()?.FindAll(condition);

    public TableShop_Avatar? GetShop_AvatarByID(int id) => set.Get<TableShop_Avatar>()?.Find(id);

    public TableShop_Avatar? GetShop_Avatar(Predicate<TableShop_Avatar> condition) => GetShop_AvatarList()?.Find(condition);

    public List<TableShop_Item>? GetShop_ItemList() => set.Get<TableShop_Item>()?.Rows;

    public List<TableShop_Item>? GetShop_ItemList(Predicate<TableShop_Item> condition) => GetShop_ItemList()?.FindAll(condition);

    /// <summary>
    /// Takes the id of the shop's row. If that row refers to an item, use the value of that column
    /// for GetItemByID, not this id.
    /// </summary>
    public TableShop_Item? GetShop_ItemByID(int id) => set.Get<TableShop_Item>()?.Find(id);

    public TableShop_Item? GetShop_Item(Predicate<TableShop_Item> condition) => GetShop_ItemList()?.Find(condition);

    public List<TableShop_Props>? GetShop_PropsList() => set.Get<TableShop_Props>()?.Rows;

    public List<TableShop_Props>? GetShop_PropsList(Predicate<TableShop_Props> condition) => GetShop_PropsList()?.FindAll(condition);

    public TableShop_Props? GetShop_PropsByID(int id) => set.Get<TableShop_Props>()?.Find(id);

    public TableShop_Props? GetShop_Props(Predicate<TableShop_Props> condition) => GetShop_PropsList()?.Find(condition);

    public List<TableStarLightTrack>? GetStarLightTrackList() => set.Get<TableStarLightTrack>()?.Rows;

    public List<TableStarLightTrack>? GetStarLightTrackList(Predicate<TableStarLightTrack> condition) => GetStarLightTrackList()?.FindAll(condition);

    public TableStarLightTrack? GetStarLightTrackByID(int id) => set.Get<TableStarLightTrack>()?.Find(id);

    public TableStarLightTrack? GetStarLightTrack(Predicate<TableStarLightTrack> condition) => GetStarLightTrackList()?.Find(condition);

    /// <summary>
    /// Returns rows of TableStrings, not .NET strings. The caller has to read the text from a
    /// column of the row.
    /// </summary>
    public List<TableStrings>? GetStringsList() => set.Get<TableStrings>()?.Rows;

    public List<TableStrings>? GetStringsList(Predicate<TableStrings> condition) => GetStringsList()?.FindAll(condition);

    public TableStrings? GetStringsByID(int id) => set.Get<TableStrings>()?.Find(id);

    /// <summary>
    /// Goes through the rows one by one until one fits. For repeated look-ups of texts, prefer
    /// GetStringsByID where the id is known, since it leaves the search to the table.
    /// </summary>
    public TableStrings? GetStrings(Predicate<TableStrings> condition) => GetStringsList()?.Find(condition);

    public List<TableSubGame>? GetSubGameList() => set.Get<TableSubGame>()?.Rows;

    public List<TableSubGame>? GetSubGameList(Predicate<TableSubGame> condition) => GetSubGameList()?.FindAll(condition);

    public TableSubGame? GetSubGameByID(int id) => set.Get<TableSubGame>()?.Find(id);

    public TableSubGame? GetSubGame(Predicate<TableSubGame> condition) => GetSubGameList()?.Find(condition);

    public List<TableTankBattleConfig>? GetTankBattleConfigList() => set.Get<TableTankBattleConfig>()?.Rows;

    public List<TableTankBattleConfig>? GetTankBattleConfigList(Predicate<TableTankBattleConfig> condition) => GetTankBattleConfigList()?.FindAll(condition);

    public TableTankBattleConfig? GetTankBattleConfigByID(int id) => set.Get<TableTankBattleConfig>()?.Find(id);

    public TableTankBattleConfig? GetTankBattleConfig(Predicate<TableTankBattleConfig> condition) => GetTankBattleConfigList()?.Find(condition);

    public List<TableTankBattleGift>? GetTankBattleGiftList() => set.Get<TableTankBattleGift>()?.Rows;

    /// <summary>
    /// The name has no underscore after TankBattle, unlike the gift tables of Billiards, BridgeRace
    /// and MatchThree. It follows the row type TableTankBattleGift.
    /// </summary>
    public List<TableTankBattleGift>? GetTankBattleGiftList(Predicate<TableTankBattleGift> condition) => GetTankBattleGiftList()?.FindAll(condition);

    public TableTankBattleGift? GetTankBattleGiftByID(int id) => set.Get<TableTankBattleGift>()?.Find(id);

    public TableTankBattleGift? GetTankBattleGift(Predicate<TableTankBattleGift> condition) => GetTankBattleGiftList()?.Find(condition);

    public List<TableTankBattleLevel>? GetTankBattleLevelList() => set.Get<TableTankBattleLevel>()?.Rows;

    public List<TableTankBattleLevel>? GetTankBattleLevelList(Predicate<TableTankBattleLevel> condition) => GetTankBattleLevelList()?.FindAll(condition);

    public TableTankBattleLevel? GetTankBattleLevelByID(int id) => set.Get<TableTankBattleLevel>()?.Find(id);

    /// <summary>
    /// To find the highest level that fits, the first match is right only if the rows are stored in
    /// descending order. Otherwise, filter with GetTankBattleLevelList and take the maximum.
    /// </summary>
    public TableTankBattleLevel? GetTankBattleLevel(Predicate<TableTankBattleLevel> condition) => GetTankBattleLevelList()?.Find(condition);

    public List<TableTankBattleProps>? GetTankBattlePropsList() => set.Get<TableTankBattleProps>()?.Rows;

    public List<TableTankBattleProps>? GetTankBattlePropsList(Predicate<TableTankBattleProps> condition) => GetTankBattlePropsList()?.FindAll(condition);

    public TableTankBattleProps? GetTankBattlePropsByID(int id) => set.Get<TableTankBattleProps>()?.Find(id);

    public TableTankBattleProps? GetTankBattleProps(Predicate<TableTankBattleProps> condition) => GetTankBattlePropsList()?.Find(condition);

    public List<TableTankBattleTanks>? GetTankBattleTanksList() => set.Get<TableTankBattleTanks>()?.Rows;

    public List<TableTankBattleTanks>? GetTankBattleTanksList(Predicate<TableTankBattleTanks> condition) => GetTankBattleTanksList()?.FindAll(condition);

    public TableTankBattleTanks? GetTankBattleTanksByID(int id) => set.Get<TableTankBattleTanks>()?.Find(id);

    /// <summary>
    /// Returns a single row; the plural comes from TableTankBattleTanks. The result can't be looped
    /// over, which makes the compiler report a mix-up with GetTankBattleTanksList.
    /// </summary>
    public TableTankBattleTanks? GetTankBattleTanks(Predicate<TableTankBattleTanks> condition) => GetTankBattleTanksList()?.Find(condition);

    public List<TableTankMapItem>? GetTankMapItemList() => set.Get<TableTankMapItem>()?.Rows;

    public List<TableTankMapItem>? GetTankMapItemList(Predicate<TableTankMapItem> condition) => GetTankMapItemList()?.FindAll(condition);

    public TableTankMapItem? GetTankMapItemByID(int id) => set.Get<TableTankMapItem>()?.Find(id);

    public TableTankMapItem? GetTankMapItem(Predicate<TableTankMapItem> condition) => GetTankMapItemList()?.Find(condition);

    public List<TableTipConfig>? GetTipConfigList() => set.Get<TableTipConfig>()?.Rows;

    public List<TableTipConfig>? GetTipConfigList(Predicate<TableTipConfig> condition) => GetTipConfigList()?.FindAll(condition);

    /// <summary>
    /// A null result can be normal, for example if the id comes from data newer than the loaded
    /// table. Callers that only show something can skip it, while others should report the id.
    /// </summary>
    public TableTipConfig? GetTipConfigByID(int id) => set.Get<TableTipConfig>()?.Find(id);

    public TableTipConfig? GetTipConfig(Predicate<TableTipConfig> condition) => GetTipConfigList()?.Find(condition);

    public List<TableVersion>? GetVersionList() => set.Get<TableVersion>()?.Rows;

    public List<TableVersion>? GetVersionList(Predicate<TableVersion> condition) => GetVersionList()?.FindAll(condition);

    public TableVersion? GetVersionByID(int id) => set.Get<TableVersion>()?.Find(id);

    /// <summary>
    /// With a condition that is always true, this returns the first row and not the newest. To get
    /// the newest, compare the rows of GetVersionList().
    /// </summary>
    public TableVersion? GetVersion(Predicate<TableVersion> condition) => GetVersionList()?.Find(condition);
}
