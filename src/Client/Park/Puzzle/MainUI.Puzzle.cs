namespace Client;

/// <summary>What the matching puzzle shows on the screen: its level, and the way out.</summary>
public sealed partial class MainUI
{
    public SceneObject TopRightEliminate;
    public Text m_LevelTxt;

    /// <summary>Shows a line about the level; nothing for an empty one.</summary>
    public void SetLevelTxt(string? text)
    {
        m_LevelTxt.Object.Parent!.IsActive = !string.IsNullOrEmpty(text);
        m_LevelTxt.Value = text ?? "";
    }

    public void OnClickEliminateLeave() => UIManager.Instance.ShowSecondaryConfirm(
        "", "是否确定提前离开立体消消乐？",
        [
            new() { BtnTxtInfo = "留下" },
            new() { BtnTxtInfo = "离开", OnBtnClickAction = () => GameService.Instance.OnCSEliminateExit(EliminateDataManager.GoToPark) }
        ],
        UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue);
}
