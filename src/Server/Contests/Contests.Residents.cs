using DefProto;
using ContestTeam = DefProto.Team;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>Controls the residents of the woods during contests. One of them hosts, and the others join teams and invite players.</summary>
public sealed partial class Contests
{
    private static readonly TimeSpan FirstPause = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan ReadingTime = TimeSpan.FromSeconds(20);
    private static readonly TimeSpan UsualPunishmentTime = TimeSpan.FromSeconds(35);

    private Game.Types.Type lastType;
    private bool hasGreeted;

    /// <summary>Moves the residents to the woods, the stage or the prison, depending on the phase of the contest.</summary>
    private void GatherResidents()
    {
        var scene = FindOrOpenScene(IsAtStage ? "stage" : "main");
        foreach (var resident in Server.Get<WoodsResidents>().Present)
        {
            var isNew = resident.Scene != scene;
            var (place, radius) = GetMeetingPlace(resident);
            if (isNew || (!IsAtStage && Vector3.Distance(resident.Position, place) > radius))
            {
                PlaceResident(resident, scene, place, radius * 0.7f);
                // Make the resident wait. Otherwise, they could walk off, even through the bars of the prison.
                Server.Get<Residents>().DelayNextDecision(resident);
            }
            if (isNew) Server.Get<Scenes>().Enter(scene, resident);
        }
    }

    /// <summary>
    /// Puts a resident at a random position near a place. The resident looks at the stage, or at the centre of the group.
    /// </summary>
    private void PlaceResident(Resident resident, Scene scene, Vector3 place, float radius)
    {
        var spot = Woods.PickPositionNear(Server.Random, place, radius);
        var sight = scene.Type == "stage" ? scene.Map.FindPlaceOnTopOf("Stage") : place;
        Server.Get<Residents>().Teleport(resident, scene, spot, Angle.GetYaw(sight - spot));
    }

    /// <summary>Returns the place where a resident should be in the current phase, and how far from it they may stand.</summary>
    private (Vector3 Place, float Radius) GetMeetingPlace(Resident resident) => (phase, FindTeam(resident)?.Team) switch
    {
        (Phase.Gaming, { } team) => (rules!.GetStartPosition(team), 12),
        (Phase.Result, _) => (resident.Position, 1),
        (Phase.Show, { } team) when team.Id == result!.DefeatId => (Woods.Prison, 6),
        _ => (Woods.Square, 13),
    };

    /// <summary>Makes the resident host say something in the chat. If a player hosts, any resident says it.</summary>
    /// <param name="addressee">The player whom the host answers, or null if the message is for everybody.</param>
    private void SayAsHost(string text, Player? addressee = null)
    {
        if ((host as Resident ?? Server.Get<WoodsResidents>().Present.FirstOrDefault()) is { } speaker)
            Server.Get<Chat>().Say(speaker, text, CSSceneChat.Types.Type.Scene, addressee: addressee);
    }

    /// <summary>Opens, starts and ends contests while a resident hosts.</summary>
    private void RunContestAsResidentHost()
    {
        var waited = Server.Clock.Now - phaseStart;
        switch (phase)
        {
            // Wait until all players have had time to arrive, so that friends can join the same team.
            case Phase.End when IsEveryoneFree(_ => FirstPause)
                || Visitors.Any(player => HasBeenFreeFor(player, MaxWaitTime)):
                OpenNextContest();
                break;
            case Phase.Ready when isChangeRequested && waited > Patience:
                CloseContest();
                break;
            // Give players without a team time to read the rules, and players at the stage time to sing.
            case Phase.Ready when HasWaitedLongEnough(player => IsAtStage || FindTeam(player) is null ? ReadingTime : Patience)
                && Visitors.Any(player => FindTeam(player) is not null)
                // Don't wait for residents any longer if players keep changing their teams.
                && (FindResidentForTeam() is null || Server.Clock.Now - firstJoinTime > MaxWaitTime):
                MergeSmallTeams();
                var players = string.Join(
                    '、', Visitors.Where(player => FindTeam(player) is not null).Take(3).Select(player => player.Name));
                // If everybody is taken along from the stage, tell them who wants to play. They can read it after they have moved.
                var (call, delay) = IsAtStage ? ($"{players}想玩{rules!.Name}，大家准备好了吗？", MoveTime) : ("准备好了吗？马上开始！", default);
                if (StartCountdown() is null) Server.Clock.RunAfter(delay, () => SayAsHost(call));
                else if (shortageLimit.TryUse(AccountStore.ParkUid)) SayAsHost("还差几个人才能开始，叫朋友一起来吧！");
                break;
            case Phase.Show when waited > UsualPunishmentTime || (HaveAllVoted && waited > Patience):
                // End the punishment and the contest, so that the next contest can have another type or host.
                EndPunishment();
                CloseContest();
                break;
        }
    }

    /// <summary>Makes a resident explain the rules in the chat before a game, even if a player hosts.</summary>
    private void ExplainRules()
    {
        var way = rules!.Instructions;
        Server.Clock.RunAfter(TimeSpan.FromSeconds(3), () => SayAsHost(way));
    }

    private void OpenNextContest()
    {
        OpenContest(NextRules.Type);
        requestedType = Game.Types.Type.Unknown;
        SayAsHost($"{rules!.Name}开始组队啦！");
        if (!hasGreeted) Server.Clock.RunAfter(TimeSpan.FromSeconds(4), () => SayAsHost("想换玩法、上舞台或当主持，跟我说！"));
        hasGreeted = true;
    }

    /// <summary>The rules of the next contest. This is the one that a player has asked for, or else the next in order.</summary>
    private ContestRules NextRules => rulesByType.GetValueOrDefault(requestedType) ?? FindRulesAfter(lastType);

    private ContestRules FindRulesAfter(Game.Types.Type type) =>
        AllRules.FirstOrDefault(next => next.Type > type) ?? AllRules.First();
}
