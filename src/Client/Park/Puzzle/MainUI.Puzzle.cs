namespace Client;

/// <summary>The parts of the main screen for the matching puzzle: the current level, and the button for leaving.</summary>
public sealed partial class MainUI
{
    public SceneObject TopRightEliminate;
    public Text m_LevelTxt;

    /// <summary>Shows a text about the puzzle's level, or hides it if the text is empty.</summary>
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
