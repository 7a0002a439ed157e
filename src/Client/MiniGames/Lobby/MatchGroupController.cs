/*
 * Stands between the group code and GameService: CreateNewGroup passes its arguments on unchanged,
 * and the answer comes back through the caller's callbacks. GameService delivers group pushes to
 * the singleton instance.
 */
namespace Client;

/// <summary>The group that looks for a match together.</summary>
public sealed partial class MatchGroupController : Singleton<MatchGroupController>, IOnClear
{
    public bool IsOfflineRestore { get; set; }

    public void Init() { }

    public void CreateNewGroup(DefProto.Game.Types.Type matchType, Action<DefProto.SCGroupNew>? success, Action<string, string>? error) =>
        GameService.Instance.CreateNewGroup(matchType, success, error);

    public void OnGroupInfoPush(DefProto.SCGroupPush? push) { }

    public void OnGroupRemovePush(DefProto.SCGroupRemovePush push) { }

    public void OnClear() { }
}
