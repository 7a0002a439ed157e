/*
 * Applies the server's view of the sea battle to the park scene. GameService passes each push to
 * OnSCBoatPush, which updates the boats, adds items, plays the events through ApplyEvent and then
 * updates the ships. The boats, the scene roots and the ranking array are set up once in the
 * constructor, so the park's objects must be loaded by then. The constructor also subscribes to
 * events about the player's own boat, and Clear ends those subscriptions.
 */
using DefProto;
using EWeapon = DefProto.BoatDef.Types.EWeapon;

namespace Client;

/// <summary>Runs the park's sea battle on the client: boats, floating items, attacks and the ranking.</summary>
public sealed partial class DoubleBoatController
{
    /// <summary>The ID of boat mines in the table of floating items.</summary>
    public const int MineTrapID = 8;

    private const int DefaultTargetShipID = 1;
    private const int UsualNoticeTime = 5;
    private const string Sounds = "Assets/Art_Demo/Environment/";

    private readonly SceneParkController sceneParkController;
    private readonly List<Boat> allBoats;

    public DoubleBoatController(SceneParkController sceneParkController)
    {
        this.sceneParkController = sceneParkController;
        var world = World.Current;
        // The boats are collected once. GetBoatByID returns null for a boat that joins the scene
        // later, and events about it are mostly dropped.
        allBoats = [.. world.FindAll<Boat>()];
        PropsRoot = world.Find("world/env/RomanticPark/Facilities/BoatProps");
        TargetShipRoot = world.Find("world/env/RomanticPark/Facilities/TargetShips");
        EffectRoot = world.Find("world/env/RomanticPark/Facilities/BoatEffects");
        // One entry per boat, created up front; ApplyRanks only overwrites their fields.
        BoatRanks = [.. allBoats.Select(_ => new BoatRankItemData())];
        var events = EventDispatcher.Instance;
        events.AddListener<EWeapon>(EventType.SelfBoatWeaponChange, OnWeaponChange);
        events.AddListener<bool>(EventType.SelfBoatAttackStateChange, OnAttackStateUpdate);
        events.AddListener<bool>(EventType.SelfBoatGotoBaseStateChange, OnGotoBaseStageUpdate);
        events.AddListener(EventType.OnSelfQuitBoat, OnSelfQuitBoating);
    }

    /// <summary>The boat that the local player is in, or null if they are ashore.</summary>
    public Boat? SelfBoat { get; set; }

    public SceneObject? PropsRoot { get; }

    public SceneObject? TargetShipRoot { get; }

    public SceneObject? EffectRoot { get; }

    /// <summary>The ranking of the boats, best first. Only the first <see cref="InRankBoatCount"/> entries are valid.</summary>
    public BoatRankItemData[] BoatRanks { get; }

    public int InRankBoatCount { get; private set; }

    /// <summary>
    /// Undoes the subscriptions made in the constructor. Without this call, a discarded controller
    /// would go on reacting to boat events.
    /// </summary>
    public void Clear() => EventDispatcher.RemoveListenersOf(this);

    public Boat? GetBoatByID(int boatId) => allBoats.Find(boat => boat.ID == boatId);

    public void OnSCBoatPush(SCBoatPush push)
    {
        foreach (var (id, news) in push.Boats) GetBoatByID(id)?.UpdateBoatData(news);
        // Items are added before the events run, so an item that is both listed and picked up in
        // the same push is found and removed.
        UpdateSceneProps(push.Props);
        foreach (var happening in push.Events) ApplyEvent(happening);
        UpdateSceneShip(push.Ships);
    }

    /// <summary>
    /// A missing name becomes an empty string, so a boat with one player still gives a valid text.
    /// The names are escaped because ShowAnnouncement displays rich text.
    /// </summary>
    private static string FormatCrewNames(IReadOnlyList<string> names) =>
        $"【{Util.EscapeTags(names.ElementAtOrDefault(0) ?? "")}】和【{Util.EscapeTags(names.ElementAtOrDefault(1) ?? "")}】";

    /// <summary>Returns a boat's name as rich text in the boat's colour.</summary>
    private static string FormatBoatName(Boat boat)
    {
        // Each channel goes from the range 0 to 1 to two hex digits. Adding 0.5 rounds to the
        // nearest number: 0.5 gives 127.5 + 0.5 = 128, which is written as 80.
        var color = boat.BoatMainColor;
        return Util.GetColorStr(
            boat.Name, $"{(int)(color.R * 255 + 0.5f):X2}{(int)(color.G * 255 + 0.5f):X2}{(int)(color.B * 255 + 0.5f):X2}");
    }

    /// <summary>
    /// The display time comes from row 1 of the boat config, or is UsualNoticeTime if there is no
    /// such row.
    /// </summary>
    private static void ShowAnnouncement(string text) =>
        ToastTextQueue.ToastText(
            text, TableManager.Instance.GetBoat_ConfigByID(1)?.KillNoticeTime ?? UsualNoticeTime, ToastTextQueue.TYPE.GIFT, hasTags: true);

    /// <summary>
    /// Each case needs both the type and its matching parameter. An event that lacks the parameter,
    /// or has another type, is ignored.
    /// </summary>
    private void ApplyEvent(BoatEvent boatEvent)
    {
        switch (boatEvent)
        {
            case { Type: BoatEvent.Types.EventType.Pickup, PickupParam: { } pickup }:
                OnPickupProp(pickup);
                break;
            case { Type: BoatEvent.Types.EventType.Attack, AttackParam: { } attack }:
                GetBoatByID(attack.FromBoatId)?.Attck(attack);
                break;
            case { Type: BoatEvent.Types.EventType.AttackResult, AttackResultParam: { } result }:
                foreach (var uid in result.TargetShipUid) OnTargetShipDeath(uid);
                // The cheer is only for the crew that fired, and only if they hit at least one
                // ship or boat. Ashore, SelfBoat is null and the comparison is false.
                if (result.TargetShipUid.Count + result.TargetBoatId.Count > 0 && SelfBoat?.ID == result.FromBoatId)
                    SoundManager.Instance.PlayEffectMusic(Sounds + "Basketball/Sound/cheer.mp3", volume: 0.8f);
                break;
            // The boat is looked up in the condition, so a streak by an unknown boat matches no
            // case and shows nothing.
            case { Type: BoatEvent.Types.EventType.PentaKill, PentaKillParam: { } kills } when GetBoatByID(kills.FromBoatId) is { } hero:
                ShowAnnouncement($"{FormatCrewNames(kills.AttackerNames)}驾驶 {FormatBoatName(hero)} 连续击沉了 {kills.KillNum} 艘船，就没人能去阻止他们吗？");
                break;
            case { Type: BoatEvent.Types.EventType.Kill, KillParam: { } kill }:
                OnKill(kill);
                break;
            case { Type: BoatEvent.Types.EventType.Shield, ShieldParam: { } shield }:
                GetBoatByID(shield.TargetBoatId)?.ShowShieldProtectFX();
                break;
            case { Type: BoatEvent.Types.EventType.Rank }:
                ApplyRanks(boatEvent.Ranks);
                break;
        }
    }

    private void OnKill(BoatEvent.Types.KillParam kill)
    {
        // Players ashore get no kill notice, and the victim's death info isn't set for them
        // either.
        if (SelfBoat is null || GetBoatByID(kill.FromBoatId) is not { } killer || GetBoatByID(kill.TargetBoatId) is not { } victim) return;
        ShowAnnouncement($"{FormatCrewNames(kill.AttackerNames)}驾驶 {FormatBoatName(killer)} 成功击沉了 {FormatBoatName(victim)}");
        victim.SetDeathInfo(kill.FromBoatId);
    }

    private void ApplyRanks(IReadOnlyList<BoatEvent.Types.RankParam> ranks)
    {
        // The server may send more ranks than there are boats. With 6 ranks and 4 entries only the
        // first 4 are copied; with 2 ranks, entries 2 and 3 keep old values, which is why readers
        // must stop at InRankBoatCount.
        InRankBoatCount = Math.Min(ranks.Count, BoatRanks.Length);
        for (var i = 0; i < InRankBoatCount; i++)
            (BoatRanks[i].boat, BoatRanks[i].KillNums, BoatRanks[i].LivesTime) =
                (GetBoatByID(ranks[i].BoatId), ranks[i].KillNums, ranks[i].LivesTime);
        // Sent after the entries and the count are complete, so listeners read a consistent
        // ranking.
        EventDispatcher.Instance.DispatchEvent(EventType.BoatingRankUpdate);
    }
}
