using DefProto;

namespace Client;

/// <summary>A window with the ranked matches that the pair has played.</summary>
public sealed class UIRankGameHistoryList : UIPopWindow<SCGameQualifyingRecord>
{
    public UIRankGPPageWidget GPPage;
    public SceneObject go_Empty;

    protected override void OnOpened(SCGameQualifyingRecord? arg)
    {
        var records = arg?.Records;
        go_Empty.IsActive = records is not { Count: > 0 };
        GPPage.Object.IsActive = !go_Empty.IsActive;
        if (records is { Count: > 0 }) GPPage.ShowPageData(records);
    }
}
