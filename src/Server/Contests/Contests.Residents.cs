using DefProto;
using ContestTeam = DefProto.Team;
using Phase = DefProto.Game.Types.Event;

namespace Server;

/// <summary>How those who live in the woods take part: one hosts, the others join teams and ask players into them.</summary>
public sealed partial class Contests
{
    private static readonly TimeSpan FirstPause = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan ReadingTime = TimeSpan.FromSeconds(20);
    private static readonly TimeSpan LongestShow = TimeSpan.FromSeconds(35);

    private Game.Types.Type last;
    private bool hasGreeted;

    /// <summary>
    /// Brings everybody who lives here to where this phase has them: on the stage while it is open and nothing is played, else
    /// in the woods. Who stands there already stays, and who plays something elsewhere comes when that is over.
    /// </summary>
    private void Gather()
    {
        var scene = FindPlace(IsAtStage ? "stage" : "main");
        foreach (var camper in Server.Get<WoodsResidents>().All)
        {
            var isNew = camper.Scene != scene;
            var (place, radius) = SpotOf(camper);
            if (isNew || (!IsAtStage && Vector3.Distance(camper.Position, place) > radius))
            {
                Bring(camper, scene, place, radius * 0.7f);
                // Or they would be on their way home, through the bars of a prison, too, before the phase has them do anything.
                Server.Get<Residents>().Pause(camper);
            }
            if (isNew) Server.Get<Scenes>().Enter(scene, camper);
        }
    }

    /// <summary>Has somebody stand near a place, and look at what they have come for: the stage, or the others who gather there.</summary>
    private void Bring(Resident camper, Scene scene, Vector3 place, float radius)
    {
        var spot = Woods.Around(Server.Random, place, radius);
        var sight = scene.Type == "stage" ? scene.Map.FindTop("Stage") : place;
        Server.Get<Residents>().Teleport(camper, scene, spot, Angle.YawOf(sight - spot));
    }

    /// <summary>Around which place somebody stands now, and how far from it at most.</summary>
    private (Vector3 Place, float Radius) SpotOf(Resident camper) => (phase, FindTeam(camper)?.Team) switch
    {
        (Phase.Gaming, { } team) => (rules!.StartOf(team), 12),
        (Phase.Result, _) => (camper.Position, 1),
        (Phase.Show, { } team) when team.Id == result!.DefeatId => (Woods.Prison, 6),
        _ => (Woods.Square, 13),
    };

    /// <summary>The resident who hosts speaks, or another one while a player does.</summary>
    private void Say(string text)
    {
        if ((host as Resident ?? Server.Get<WoodsResidents>().All.FirstOrDefault()) is { } speaker)
            Server.Get<Chat>().Say(speaker, text, CSSceneChat.Types.Type.Scene);
    }

    /// <summary>What a resident does who hosts.</summary>
    private void Lead()
    {
        var waited = Server.Clock.Now - since;
        switch (phase)
        {
            // Friends come one by one, and form their teams together.
            case Phase.End when Visitors.Any()
                && (Visitors.All(player => HasHad(player, FirstPause)) || Visitors.Any(player => HasHad(player, LongestWait))):
                Announce();
                break;
            case Phase.Ready when isAsked && waited > Patience:
                End();
                break;
            // It begins as soon as a player is in a team, and the others have had time to read what it is and to join; at the
            // stage they may want to sing first.
            case Phase.Ready when HaveHad(player => IsAtStage || FindTeam(player) is null ? ReadingTime : Patience)
                && Visitors.Any(player => FindTeam(player) is not null)
                && FindMate() is null:
                JoinSmallTeams();
                if (Start() is null) Say("准备好了吗？马上开始！");
                else if (shortages.TryTake(AccountStore.Park)) Say("还差几个人才能开始，叫朋友一起来吧！");
                break;
            case Phase.Show when waited > LongestShow || (IsSatisfied && waited > Patience):
                // Another kind comes next, or another host: nobody forms teams for this one.
                Reopen();
                End();
                break;
        }
    }

    /// <summary>Newcomers hear how it is played, also when a player hosts.</summary>
    private void Explain()
    {
        var way = rules!.Way;
        Server.Clock.After(TimeSpan.FromSeconds(3), () => Say(way));
    }

    private void Announce()
    {
        Open(Next.Type);
        wanted = Game.Types.Type.Unknown;
        Say($"{rules!.Name}开始组队啦！");
        if (!hasGreeted) Server.Clock.After(TimeSpan.FromSeconds(4), () => Say("想换玩法、上舞台或当主持，跟我说！"));
        hasGreeted = true;
    }

    /// <summary>What players have asked for, or else the one whose turn it is.</summary>
    private ContestRules Next => kinds.GetValueOrDefault(wanted) ?? After(last);

    private ContestRules After(Game.Types.Type kind) =>
        Kinds.FirstOrDefault(next => next.Type > kind) ?? Kinds.First();
}
