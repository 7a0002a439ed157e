/*
 * Fills the screen once, when it starts, from the lobby's game data: each seat gets its player or
 * is hidden, and each of the two sides gets a cue with name, grade and picture. The picture is
 * rendered live by a camera on a stage of its own, loaded for each cue. Those pictures and stages
 * are collected in a list, which is emptied when the component is destroyed. The end of the
 * animation is passed on through an event.
 */
using ModeType = DefProto.HouseGame.Types.ModeType;

namespace Client;

/// <summary>The screen before a billiards match, which shows both teams with their cues.</summary>
public sealed class BilliardVS : Component
{
    private const int PictureSize = 512;
    private const float StageSpacing = 20;

    public Picture cue1, cue2;
    public Text cue1Name, cue2Name;
    public Image cue1Grade, cue2Grade;

    /// <summary>The players, in the order of their seats in the lobby.</summary>
    public UIFormTeamPlayer player0, player1, player2, player3;

    private readonly List<(CameraPicture Picture, SceneObject Stage)> textures = [];

    /// <summary>Raised when the screen's animation has ended.</summary>
    public event Action? endAction;

    public void VsEnd() => endAction?.Invoke();

    protected override void OnStart()
    {
        UIFormTeamPlayer[] seats = [player0, player1, player2, player3];
        // Without players or outside billiards, the seats and cues stay as the scene has them.
        if (FormTeamDataManager.Instance.GetHouseGameData() is not { GameData: { } game, Players: { Count: > 0 } players }
            || SubGameManager.RealGameType != SubGameType.Billiard)
            return;
        for (var seat = 0; seat < seats.Length; seat++)
        {
            // Seats are matched by slot number, not by list position, so a gap in the lobby hides
            // just that seat.
            var player = players.FirstOrDefault(player => player.SlotId == seat);
            seats[seat].Object.IsActive = player is not null;
            if (player is null) continue;
            seats[seat].SetData(player, seat);
            seats[seat].SetPrepareObjState(false);
            seats[seat].SetKickObjState(false);
        }
        var isTeams = game.ModeType >= ModeType.Mt2V2;
        ShowCue(FindCueId(0), cue1, cue1Name, cue1Grade, 0);
        ShowCue(FindCueId(1), cue2, cue2Name, cue2Grade, 1);

        // Team modes look up the cue by team index. Otherwise side 0 or 1 means the first or
        // second entry in the player list, whose uid is the key. A missing entry gives 0.
        int FindCueId(int team)
        {
            if (game.BilliardsParam is not { } cues) return 0;
            return isTeams ? cues.TeamCueIds.GetValueOrDefault(team)
                : players.ElementAtOrDefault(team)?.User is { } user ? cues.CueIds.GetValueOrDefault(user.Uid)
                : 0;
        }
    }

    protected override void OnDestroy()
    {
        foreach (var (picture, stage) in textures)
        {
            picture.Dispose();
            Util.DestroySceneObject(stage);
        }
        textures.Clear();
    }

    private void ShowCue(int cueId, Picture cueView, Text nameText, Image gradeBadge, int teamIndex)
    {
        // An id of 0 leaves name and grade untouched, but a stage is still loaded below. An id
        // without a table row shows the default cue's name and grade.
        if (cueId > 0)
        {
            var row = TableManager.Instance.GetBilliards_CueByID(cueId)
                ?? TableManager.Instance.GetBilliards_CueByID(CueManager.DefaultCueId);
            nameText.Value = row?.Name ?? "";
            gradeBadge.Sprite = CueManager.Instance.GetCueGrade(row?.ID ?? 0);
        }
        cueView.Source = CreateCueView(cueId, teamIndex);
    }

    /// <summary>Returns a picture of a cue, taken by a separate camera outside the visible scene.</summary>
    private CameraPicture? CreateCueView(int cueId, int teamIndex)
    {
        if (ResourceManager.Instance.LoadSceneObject("Assets/GameRes/Team/Billiard/Prefabs/CueView.prefab") is not { } stage
            || stage.GetBelow<Camera>() is not { } camera)
            return null;
        var picture = camera.Target = new CameraPicture(PictureSize, PictureSize);
        textures.Add((picture, stage));
        // Side 0 stands at x = 0 and side 1 at x = 20, which keeps the two cues apart.
        stage.Transform.Position = new Vector3(teamIndex * StageSpacing, 700, 0);
        if (stage.FindBelow("Cue") is { } holder) CueManager.Instance.GetCueObj(cueId)?.SetParent(holder);
        return picture;
    }
}
