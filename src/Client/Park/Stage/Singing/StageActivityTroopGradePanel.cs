using System.Globalization;

namespace Client;

/// <summary>A window where the contest host grades a singer.</summary>
public sealed class StageActivityTroopGradePanel : StagePlayersPanel
{
    public InputField m_GradeInputField;

    public void OnClickGrade()
    {
        _ = int.TryParse(m_GradeInputField.Value, NumberStyles.Integer, CultureInfo.InvariantCulture, out var grade);
        // An empty field doesn't mean a grade of 0.
        if (m_GradeInputField.IsEmpty || grade is < 0 or > 100)
        {
            Util.ShowFlyText("请输入0-100范围内的数字", HintTime);
            return;
        }
        if (!HasSelectedSinger()) return;
        Contest.GetResults(SelectedUid).Grade = grade;
        Util.ShowFlyText($"{SelectedName} 得到了{grade}分", HintTime);
    }
}
